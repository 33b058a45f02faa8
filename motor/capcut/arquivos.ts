// The two files of a draft folder: the edit itself, and the card that CapCut's list of projects reads.

import { basename } from 'node:path';
import type { Tamanho } from '../../comum/formatos.ts';
import type { Trilha } from '../lib/filme/projeto.ts';
import type { MaterialDeAudio, MaterialDeVideo, MaterialTexto } from './materiais.ts';
import type { Segmento } from './segmento.ts';

/**
 * Derived from what the function returns, so a field added there reaches `validar`, `gerar` and
 * the other users of the type without a second definition to keep in step.
 */
export type Draft = ReturnType<typeof draftInfo>;
export type Meta = ReturnType<typeof draftMetaInfo>;

export type TrilhaDoDraft = ReturnType<typeof trilhaDoDraft>;

/**
 * The lists a draft can fill. The remaining kinds are named in `SEM_MATERIAIS` and go out empty.
 */
export type Materiais = { videos: MaterialDeVideo[]; texts: MaterialTexto[]; audios: MaterialDeAudio[] };

/**
 * What has to be settled before the file can be laid out. Nothing is checked here: `duration` must
 * equal the end of the last segment, and `validar` reports a draft where it doesn't.
 */
export type Edicao = {
  id: string;
  /** Microseconds. */
  duration: number;
  /** Milliseconds since the epoch. */
  agora: number;
  fps: number;
  /**
   * Width first, then height.
   */
  tamanho: Tamanho;
  tracks: TrilhaDoDraft[];
  materiais: Materiais;
};

/** Captions stay in sight also when their track is hidden. */
export function trilhaDoDraft(
  id: string,
  type: 'video' | 'audio' | 'text',
  { nome, oculta }: Pick<Trilha, 'nome' | 'oculta'>,
  segments: Segmento[],
) {
  // The segments are taken as they come, neither sorted nor checked for overlaps, so that must be
  // settled by the caller.
  return {
    id,
    type,
    attribute: oculta && type !== 'text' ? 1 : 0,
    flag: 0,
    is_default_name: true,
    name: nome,
    segments,
  };
}

/**
 * Reads no clock and draws no random ids: time and ids come in as arguments, which lets the same
 * project give the same bytes. In `materials` the empty lists are spread last and win over filled
 * ones, so a kind that starts to be used must leave `SEM_MATERIAIS`, or its entries would be lost.
 * `name` stays empty; the visible name is in the other file.
 */
export function draftInfo({ id, duration, agora, fps, tamanho: [width, height], tracks, materiais }: Edicao) {
  return {
    id,
    version: 360000,
    new_version: '119.0.0',
    name: '',
    duration,
    create_time: segundos(agora),
    update_time: segundos(agora),
    fps,
    is_drop_frame_timecode: false,
    color_space: 0,
    canvas_config: { ratio: 'original', width, height, background: null },
    config: CONFIG,
    tracks,
    materials: { ...materiais, ...listasVazias(SEM_MATERIAIS) },
    keyframes: listasVazias([
      'adjusts',
      'audios',
      'effects',
      'filters',
      'handwrites',
      'stickers',
      'texts',
      'videos',
    ]),
    keyframe_graph_list: [],
    group_container: null,
    mutable_config: null,
    platform: PLATAFORMA,
    last_modified_platform: PLATAFORMA,
    cover: null,
    retouch_cover: null,
    extra_info: null,
    relationships: [],
    free_render_index_mode_on: false,
    render_index_track_mode_on: true,
    static_cover_image_path: '',
    create_source: 0,
    source: 'default',
  };
}

/**
 * One object shared by all drafts made in this process. Changing it through one draft would change
 * the others as well.
 */
const CONFIG = {
  adjust_max_index: 1,
  attachment_info: [],
  combination_max_index: 1,
  export_range: null,
  extract_audio_last_index: 1,
  lyrics_recognition_id: '',
  lyrics_sync: true,
  lyrics_taskinfo: [],
  maintrack_adsorb: true,
  material_save_mode: 0,
  multi_language_current: 'none',
  multi_language_list: [],
  multi_language_main: 'none',
  multi_language_mode: 'none',
  original_sound_last_index: 1,
  record_audio_last_index: 1,
  sticker_max_index: 1,
  subtitle_keywords_config: null,
  subtitle_recognition_id: '',
  subtitle_sync: true,
  subtitle_taskinfo: [],
  system_font_list: [],
  video_mute: false,
  zoom_info_params: null,
};

/**
 * Fixed values, with nothing read from the machine: `os` says 'mac' on Windows and Linux too. The
 * draft uses the same object twice, and JSON writes it out in both places.
 */
const PLATAFORMA = {
  app_id: 359289,
  app_source: 'cc',
  app_version: '6.5.0',
  device_id: '',
  hard_disk_id: '',
  mac_address: '',
  os: 'mac',
  os_version: '',
};

/** CapCut expects the lists of what a draft doesn't use, too. */
const SEM_MATERIAIS = [
  ...['canvases', 'effects', 'stickers', 'transitions', 'speeds', 'sound_channel_mappings'],
  ...['material_animations', 'placeholder_infos', 'vocal_separations', 'material_colors', 'drafts'],
  ...['loudnesses', 'images', 'audio_effects', 'audio_fades', 'beats', 'chromas', 'color_curves'],
  ...['digital_humans', 'filters', 'flowers', 'green_screens', 'handwrites', 'hsl', 'log_color_wheels'],
  ...['manual_deformations', 'masks', 'multi_language_refs', 'placeholders', 'plugin_effects'],
  ...['primary_color_wheels', 'realtime_denoises', 'shapes', 'smart_crops', 'smart_relights'],
  ...['text_templates', 'time_marks', 'video_effects', 'video_trackings', 'audio_balances'],
  ...['audio_track_indexes', 'ai_translates'],
];

/**
 * Each name gets an array of its own, so filling one list can't fill another.
 */
function listasVazias(nomes: readonly string[]): Record<string, never[]> {
  return Object.fromEntries(nomes.map((nome) => [nome, []]));
}

/**
 * Ends up inside the card as root, name and folder, so the draft has to be written to exactly this
 * `pasta`, as `exportar` does.
 */
export type Lugar = { raiz: string; nome: string; pasta: string };

/**
 * Needs the finished draft, because id and duration are copied from it and `validar` refuses a
 * pair that disagrees. `agora` comes in milliseconds and is stored times 1000, as microseconds: 5
 * becomes 5000. Today's values, around 1.7 × 10^15, are still below the largest integer a number
 * holds exactly, about 9 × 10^15.
 */
export function draftMetaInfo(draft: Draft, { raiz, nome, pasta }: Lugar, agora: number) {
  // Texts are left out, since a caption has no file to list.
  const { videos, audios } = draft.materials;
  return {
    cloud_draft_cover: false,
    cloud_draft_sync: false,
    cloud_package_completed_time: '',
    draft_cloud_capcut_purchase_info: '',
    draft_cloud_last_action_download: false,
    draft_cloud_package_type: '',
    draft_cloud_purchase_info: '',
    draft_cloud_template_id: '',
    draft_cloud_tutorial_info: '',
    draft_cloud_videocut_purchase_info: '',
    draft_cover: 'draft_cover.jpg',
    draft_deeplink_url: '',
    draft_enterprise_info: {
      draft_enterprise_extra: '',
      draft_enterprise_id: '',
      draft_enterprise_name: '',
      enterprise_material: [],
    },
    draft_fold_path: pasta,
    draft_id: draft.id,
    draft_is_ae_produce: false,
    draft_is_ai_packaging_used: false,
    draft_is_ai_shorts: false,
    draft_is_ai_translate: false,
    draft_is_article_video_draft: false,
    draft_is_from_deeplink: 'false',
    draft_is_invisible: false,
    draft_materials: [
      { type: 0, value: videos.map((material) => entrada(material, agora)) },
      { type: 1, value: audios.map((material) => entrada(material, agora)) },
      ...[2, 3, 6, 7, 8].map((type) => ({ type, value: [] })),
    ],
    draft_materials_copied_info: [],
    draft_name: nome,
    draft_need_rename_folder: false,
    draft_new_version: '',
    draft_removable_storage_device: '',
    draft_root_path: raiz,
    draft_segment_extra_info: [],
    draft_timeline_materials_size_: 0,
    draft_type: '',
    tm_draft_cloud_completed: '',
    tm_draft_cloud_modified: 0,
    tm_draft_create: agora * 1000,
    tm_draft_modified: agora * 1000,
    tm_draft_removed: 0,
    tm_duration: draft.duration,
  };
}

/** A file as the draft's media list shows it. */
function entrada(material: MaterialDeVideo | MaterialDeAudio, agora: number) {
  // Tells the two kinds apart by the presence of a width, and lets TypeScript narrow the type. A
  // sound material must therefore never get a `width` field, or it would be listed as a picture.
  // Photos count as video here.
  const video = 'width' in material;
  // Two units stand side by side: `create_time` and `import_time` are whole seconds, while
  // `import_time_ms` receives microseconds in spite of its name.
  return {
    create_time: segundos(agora),
    duration: material.duration,
    extra_info: basename(material.path),
    file_Path: material.path,
    height: video ? material.height : 0,
    id: material.id,
    import_time: segundos(agora),
    import_time_ms: agora * 1000,
    item_source: 1,
    md5: '',
    metetype: video ? 'video' : 'music',
    roughcut_time_begin: 0,
    roughcut_time_end: 0,
    sub_time_begin: 0,
    sub_time_end: 0,
    type: video ? 0 : 1,
    width: video ? material.width : 0,
  };
}

/**
 * Rounds down, so 1,700,000,000,999 ms gives 1,700,000,000 s and never a second that has not yet
 * begun.
 */
function segundos(ms: number): number {
  return Math.floor(ms / 1000);
}
