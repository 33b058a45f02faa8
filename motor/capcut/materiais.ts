// What the pieces of a draft show and play: one material for each, also when several use the same file.

import { basename } from 'node:path';

/**
 * The duration is in microseconds and covers the whole file, not the cut; which stretch plays is
 * said by the segment's source_timerange. For a photo, temposDe gives the time for which it
 * stands.
 */
export type Arquivo = { path: string; duration: number };
/**
 * In pixels. gerar fills in a width or height of 0 before it gets here.
 */
export type Imagem = { width: number; height: number; has_audio: boolean };

/**
 * These types are read off the functions below, so a key added to or taken from a literal changes
 * its type with it.
 */
export type MaterialDeVideo = ReturnType<typeof materialDeVideo>;
export type MaterialDeAudio = ReturnType<typeof materialDeAudio>;
export type MaterialTexto = ReturnType<typeof materialTexto>;

/**
 * Takes every clip that isn't on an audio track, photos included: they too go in with the type
 * "video".
 */
export function materialDeVideo(
  id: string,
  { path, duration }: Arquivo,
  { width, height, has_audio }: Imagem,
) {
  // The crop corners are fractions of the picture, with y growing downwards: from 0,0 at the upper
  // left to 1,1 at the lower right, which keeps all of it.
  return {
    id,
    type: 'video',
    path,
    material_name: basename(path),
    duration,
    width,
    height,
    has_audio,
    crop_scale: 1,
    crop_ratio: 'free',
    category_id: '',
    category_name: 'local',
    check_flag: 63487,
    extra_type_option: 0,
    formula_id: '',
    freeze: null,
    gameplay: null,
    intensifies_audio_path: '',
    intensifies_path: '',
    is_ai_generate_content: false,
    is_copyright: false,
    is_text_edit_overdub: false,
    is_unified_beauty_mode: false,
    local_id: '',
    local_material_id: '',
    material_id: '',
    media_path: '',
    object_locked: null,
    origin_material_id: '',
    picture_from: 'none',
    picture_set_category_id: '',
    picture_set_category_name: '',
    request_id: '',
    reverse_intensifies_path: '',
    reverse_path: '',
    smart_motion: null,
    source: 0,
    source_platform: 0,
    stable: null,
    team_id: '',
    video_algorithm: '',
    crop: {
      lower_left_x: 0,
      lower_left_y: 1,
      lower_right_x: 1,
      lower_right_y: 1,
      upper_left_x: 0,
      upper_left_y: 0,
      upper_right_x: 1,
      upper_right_y: 0,
    },
  };
}

/**
 * music_id is an id of its own, not the material's. The caller draws it from the same counter as
 * the others, so leaving that draw out would change every id drawn after it.
 */
export function materialDeAudio(id: string, { path, duration }: Arquivo, music_id: string) {
  return {
    id,
    type: 'extract_music',
    path,
    name: basename(path),
    duration,
    category_name: 'local',
    check_flag: 1,
    music_id,
    source_platform: 0,
    wave_points: [],
  };
}

/**
 * The size is written twice, as font_size on the material and as size in the style inside its
 * content. Both must come from here, or the two places would disagree.
 */
const TAMANHO = 15;

/**
 * Expects a colour already filled in, since componentes has no default; gerar passes white for a
 * card without one. The text stands only inside content, which has to be a string and not an
 * object: hence the JSON.stringify at the end.
 */
export function materialTexto(id: string, texto: string, cor: string) {
  return {
    id,
    type: 'text',
    name: '',
    letter_spacing: 0,
    line_spacing: 0.02,
    text_alpha: 1,
    alignment: 1,
    typesetting: 0,
    global_alpha: 1,
    layer_weight: 1,
    font_size: TAMANHO,
    force_apply_line_max_width: false,
    text_size: 30,
    add_type: 0,
    check_flag: 7,
    recognize_type: 0,
    group_id: '',
    style_name: '',
    background_alpha: 1,
    background_color: '',
    background_height: 0.14,
    background_horizontal_offset: 0,
    background_round_radius: 0,
    background_style: 0,
    background_vertical_offset: 0,
    background_width: 0.14,
    bold_width: 0,
    border_alpha: 1,
    border_color: '',
    border_width: 0.08,
    caption_template_info: {
      category_id: '',
      category_name: '',
      effect_id: '',
      is_ugc: false,
      resource_id: '',
      resource_name: '',
      source_platform: 0,
    },
    fixed_height: -1,
    fixed_width: -1,
    font_category_id: '',
    font_category_name: '',
    font_id: '',
    font_name: '',
    font_path: '',
    font_resource_id: '',
    font_source_platform: 0,
    font_team_id: '',
    font_title: 'none',
    font_url: '',
    fonts: [],
    has_shadow: true,
    initial_scale: 1,
    inner_padding: -1,
    is_rich_text: false,
    italic_degree: 0,
    ktv_color: '',
    language: '',
    multi_language_current: 'none',
    preset_category: '',
    preset_category_id: '',
    preset_has_set_alignment: false,
    preset_id: '',
    preset_index: 0,
    preset_name: '',
    recognize_task_id: '',
    relevance_segment: [],
    shadow_alpha: 0.8,
    shadow_angle: -45,
    shadow_color: '',
    shadow_distance: 8,
    shadow_point: { x: 1.0182, y: -1.0182 },
    shadow_smoothing: 1,
    shape_clip_x: false,
    shape_clip_y: false,
    source_from: '',
    style_id: '',
    sub_type: 0,
    subtitle_keywords: null,
    subtitle_template_original_fontsize: 0,
    text_curve: null,
    text_preset_resource_id: '',
    text_to_audio_ids: [],
    tts_auto_trans: false,
    tts_loudness: 0,
    underline: false,
    underline_offset: 0.22,
    underline_width: 0.05,
    use_effect_default_color: true,
    words: { end_time: [], start_time: [], text: [] },
    base_content: '',
    content: JSON.stringify(conteudo(texto, cor)),
  };
}

/** The text with its look, which CapCut keeps as JSON inside the JSON. */
function conteudo(texto: string, cor: string) {
  // One style covers the whole text. Its range counts as JavaScript does, in UTF-16 units and not
  // in visible letters: "Oi 👍" has a length of 5, because the emoji takes two.
  return {
    styles: [
      {
        fill: pintado(componentes(cor)),
        range: [0, texto.length],
        strokes: [{ ...pintado(PRETO), width: 0.12 }],
        shadows: [{ ...pintado(PRETO), distance: 4, angle: -45, feather: 0.05, alpha: 0.8 }],
        font: { path: '', id: '' },
        size: TAMANHO,
        bold: true,
        useLetterColor: true,
      },
    ],
    text: texto,
  };
}

/**
 * In the same 0 to 1 scale that componentes gives, for both the outline and the shadow.
 */
const PRETO = [0, 0, 0];

/**
 * Fill, outline and shadow share this shape. The last two spread it and set their own width or
 * distance beside it, which works because each call gives a new object.
 */
function pintado(color: readonly number[]) {
  return { content: { solid: { color }, render_type: 'solid' } };
}

/** Red, green and blue of "#RRGGBB", 0 to 1. */
function componentes(cor: string): number[] {
  // The positions are fixed, so the text needs its "#" and all six digits. "#FF8000" is cut into
  // FF, 80 and 00, which give 1, 128 / 255 ≈ 0.502 and 0.
  return [1, 3, 5].map((i) => Number.parseInt(cor.slice(i, i + 2), 16) / 255);
}
