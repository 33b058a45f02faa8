// A piece on a track of the draft. The keys and their order are CapCut's, here and in every other record.

/** Microseconds. */
export type Trecho = { start: number; duration: number };

export type Segmento = Omit<typeof PADRAO, 'source_timerange' | 'hdr_settings'> & {
  source_timerange: Trecho | null;
  hdr_settings: typeof PADRAO.hdr_settings | null;
};

const PADRAO = {
  id: '',
  material_id: '',
  source_timerange: null,
  target_timerange: { start: 0, duration: 0 },
  render_timerange: { start: 0, duration: 0 },
  extra_material_refs: [],
  uniform_scale: { on: true, value: 1 },
  clip: {
    alpha: 1,
    flip: { horizontal: false, vertical: false },
    rotation: 0,
    scale: { x: 1, y: 1 },
    transform: { x: 0, y: 0 },
  },
  speed: 1,
  volume: 1,
  last_nonzero_volume: 1,
  visible: true,
  cartoon: false,
  enable_adjust: true,
  enable_color_curves: true,
  enable_color_match_adjust: false,
  enable_color_wheels: true,
  enable_lut: true,
  enable_smart_color_adjust: false,
  group_id: '',
  hdr_settings: { intensity: 1, mode: 1, nits: 1000 },
  intensifies_audio: false,
  is_placeholder: false,
  is_tone_modify: false,
  keyframe_refs: [],
  reverse: false,
  state: 0,
  template_id: '',
  template_scene: 'default',
  track_attribute: 0,
  track_render_index: 0,
  responsive_layout: {
    enable: false,
    horizontal_pos_layout: 0,
    size_layout: 0,
    target_follow: '',
    vertical_pos_layout: 0,
  },
  render_index: 0,
  is_loop: false,
  desc: '',
};

export function segmentoBase(campos: Partial<Segmento>): Segmento {
  return { ...PADRAO, ...campos };
}

/** How a piece lies in the frame, where it isn't as its file has it. */
export function clipBase(campos: Partial<Segmento['clip']>): Segmento['clip'] {
  return { ...PADRAO.clip, ...campos };
}

/** Above every picture. */
const CAMADA_DO_TEXTO = 14_000;

export function segmentoDeTexto(campos: Partial<Segmento>): Segmento {
  return segmentoBase({
    enable_adjust: false,
    enable_lut: false,
    hdr_settings: null,
    track_render_index: CAMADA_DO_TEXTO,
    render_index: CAMADA_DO_TEXTO,
    ...campos,
  });
}
