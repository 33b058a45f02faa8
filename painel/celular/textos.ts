// What the phone's page says. It follows the phone's language, which need not be the desk's.

export type Textos = typeof PT;

/**
 * The type `Textos` is taken from this table, so a key added here must also be added to the other
 * languages before they compile. The page's entry also derives its phases from these keys by
 * leaving out those that are not phases: a new text that is no phase has to be excluded there too.
 */
const PT = {
  titulo: 'câmera do celular',
  abrindo: 'Abrindo a câmera…',
  aguardando: 'Pronto. Aguardando o computador iniciar…',
  sub: 'Deixe esta tela aberta e o celular parado. Aperte "Gravar" no computador.',
  gravando: 'Gravando',
  enviando: 'Enviando o final…',
  semrede: 'Sem conexão com o computador. O vídeo fica guardado aqui e segue quando a rede voltar.',
  pronto: 'Pronto! Pode fechar esta página.',
  virar: 'Virar câmera',
  resolucao: 'resolução',
  semcam: 'Não consegui abrir a câmera. Permita o acesso à câmera e ao microfone no navegador e recarregue.',
  inseguro:
    'Este navegador só libera a câmera em conexão segura. Abra o link https que o Quobrin mostrou e aceite o aviso do certificado ("Avançado" → "Continuar").',
  caiu: 'Perdi a conexão com o computador. Volte para a mesma rede Wi-Fi.',
  acabou: 'Esta sessão acabou. Feche a página; para gravar de novo, abra um novo link no Quobrin.',
};

/**
 * Shown for every language that has no table of its own, so it has to suit readers of any other
 * language.
 */
const EN: Textos = {
  titulo: 'phone camera',
  abrindo: 'Opening the camera…',
  aguardando: 'Ready. Waiting for the computer to start…',
  sub: 'Keep this screen open and the phone still. Press "Record" on the computer.',
  gravando: 'Recording',
  enviando: 'Sending the end…',
  semrede: 'No connection to the computer. The video is kept here and sent when the network is back.',
  pronto: 'Done! You can close this page.',
  virar: 'Flip camera',
  resolucao: 'resolution',
  semcam: 'Could not open the camera. Allow camera and microphone access in the browser and reload.',
  inseguro:
    'This browser only allows the camera on a secure connection. Open the https link Quobrin showed and accept the certificate warning ("Advanced" → "Continue").',
  caiu: 'Lost the connection to the computer. Get back on the same Wi-Fi.',
  acabou: 'This session has ended. Close the page; to record again, open a new link in Quobrin.',
};

/**
 * The annotation makes a missing or misspelt key a type error here, not an empty line on the
 * phone.
 */
const ES: Textos = {
  titulo: 'cámara del móvil',
  abrindo: 'Abriendo la cámara…',
  aguardando: 'Listo. Esperando a que el ordenador empiece…',
  sub: 'Deja esta pantalla abierta y el móvil quieto. Pulsa "Grabar" en el ordenador.',
  gravando: 'Grabando',
  enviando: 'Enviando el final…',
  semrede: 'Sin conexión con el ordenador. El vídeo se guarda aquí y se envía cuando vuelva la red.',
  pronto: '¡Listo! Puedes cerrar esta página.',
  virar: 'Girar cámara',
  resolucao: 'resolución',
  semcam: 'No pude abrir la cámara. Permite el acceso a cámara y micrófono en el navegador y recarga.',
  inseguro:
    'Este navegador solo permite la cámara en conexión segura. Abre el enlace https que mostró Quobrin y acepta el aviso del certificado ("Avanzado" → "Continuar").',
  caiu: 'Perdí la conexión con el ordenador. Vuelve a la misma red Wi-Fi.',
  acabou: 'Esta sesión terminó. Cierra la página; para grabar de nuevo, abre un enlace nuevo en Quobrin.',
};

/**
 * The keys are language codes, because the chosen one also becomes the `lang` of the document.
 */
const TEXTOS = { pt: PT, en: EN, es: ES };

/** `etiqueta` is the browser's language tag, such as "pt-BR". */
export function textosPara(etiqueta: string): Textos & { idioma: string } {
  // Only the first two letters count, so regions share a table: "pt-BR" and "pt-PT" both give
  // "pt".
  const pedido = etiqueta.slice(0, 2);
  // Comparing with literals narrows the type to the table's keys, so the lookup below can't come
  // back undefined.
  const idioma = pedido === 'pt' || pedido === 'es' ? pedido : 'en';
  // `idioma` names the language shown, not the one asked for: "fr-FR" gives English texts and
  // "en". The spread makes a new object, so the shared table stays as it is.
  return { ...TEXTOS[idioma], idioma };
}

/** MM:SS, without the hours. */
export function tempoCorrido(ms: number): string {
  // The duration is read as a moment after the epoch in UTC, so the phone's time zone has no
  // effect. 65,000 ms is 00:01:05, of which "01:05" is cut out; at 3,600,000 ms it starts again
  // from "00:00".
  return new Date(ms).toISOString().slice(14, 19);
}
