// What ffmpeg prints when it lists the capture devices of a Mac and of a Windows machine.

export const LISTA_DO_MAC = `[AVFoundation indev @ 0x7f8] AVFoundation video devices:
[AVFoundation indev @ 0x7f8] [0] FaceTime HD Camera
[AVFoundation indev @ 0x7f8] [1] Capture screen 0
[AVFoundation indev @ 0x7f8] AVFoundation audio devices:
[AVFoundation indev @ 0x7f8] [0] Fone de Jo\u00e3o
[AVFoundation indev @ 0x7f8] [1] MacBook Pro Microphone
[AVFoundation indev @ 0x7f8] [2] Mesa [8] USB
[AVFoundation indev @ 0x7f8] [3] BlackHole 2ch
[in#0 @ 0x600] Error opening input: Input/output error
`;

export const LISTA_DO_WINDOWS = String.raw`[dshow @ 0000] "USB Camera" (video)
[dshow @ 0000]   Alternative name "@device_pnp_\\?\usb#vid_1"
[dshow @ 0000] "Linha (Placa USB)" (audio)
[dshow @ 0000]   Alternative name "@device_cm_{A}\wave_{1}"
[dshow @ 0000] "Linha (Placa USB)" (audio)
[dshow @ 0000]   Alternative name "@device_cm_{A}\wave_{2}"
[dshow @ 0000] "Mistura estéreo" (audio)
dummy: Immediate exit requested
`.replaceAll('\n', '\r\n');
