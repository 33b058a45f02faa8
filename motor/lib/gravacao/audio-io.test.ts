/*
 * Runs the inventory on invented machines: `criarInventario` gets a system, its variables and two
 * fake programs, so no real sound device is asked. The fakes answer with fixed listings, and the
 * tests follow these to the ordered lists that a menu gets and to the input that is opened for a
 * device. On the Mac a shared record, `visto`, lets a test swap the listing midway and count how
 * often one was made.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { LISTA_DO_MAC, LISTA_DO_WINDOWS } from '../../../testes/dispositivos.ts';
import { MAQUINA, type Maquina } from '../sistema/plataforma.ts';
import { criarInventario } from './audio-io.ts';

/**
 * The headset appears twice under one name, as an output with 2 channels and as an input with 1.
 * `BlackHole 2ch` has no item, which leaves it with 0 channels and an unknown transport in the
 * first test.
 */
const PERFIL_DO_MAC = JSON.stringify({
  SPAudioDataType: [
    {
      _items: [
        item('Fone de Jo\u00e3o', 'bluetooth', { coreaudio_device_output: 2 }),
        item('Fone de Jo\u00e3o', 'bluetooth', { coreaudio_device_input: 1 }),
        item('MacBook Pro Microphone', 'builtin', {
          coreaudio_device_input: 1,
          coreaudio_default_audio_input_device: 'spaudio_yes',
        }),
        item('Mesa [8] USB', 'usb', { coreaudio_device_input: 8 }),
      ],
    },
  ],
});

function item(_name: string, transporte: string, resto: object): object {
  const coreaudio_device_transport = `coreaudio_device_type_${transporte}`;
  return { _name, coreaudio_device_transport, coreaudio_device_srate: 48_000, ...resto };
}

/**
 * By default no variable is set and nothing is found to exist, so neither simulated inputs nor the
 * native capture join in; `maquina` overrides that for one test.
 */
function mac(maquina: Partial<Maquina> = {}) {
  const visto = { lista: LISTA_DO_MAC, perfis: 0 };
  const inventario = criarInventario(
    { ...MAQUINA, sistema: 'darwin', env: {}, existe: () => false, ...maquina },
    {
      // Read at each call, so a test that changes `visto.lista` changes the next listing.
      ffmpeg: async () => visto.lista,
      async programa() {
        // A listing asks for the profile once, while opening a device doesn't, which makes this
        // the count of listings.
        visto.perfis++;
        return PERFIL_DO_MAC;
      },
    },
  );
  return { ...inventario, visto };
}

test('a Mac offers its default first, then more channels, and Bluetooth last with a warning', async () => {
  const { entradas, saidas } = mac();
  // The default microphone with 1 channel goes before the 8 channels of `Mesa`, because the
  // default is compared before the channels. Bluetooth is compared before both, so the headset
  // ends up behind even the 0 channels of BlackHole.
  assert.deepEqual(
    (await entradas()).map((e) => [e.id, e.canais, e.transporte, e.somDoComputador, e.aviso.slice(0, 10)]),
    [
      ['MacBook Pro Microphone', 1, 'builtin', false, ''],
      ['Mesa [8] USB', 8, 'usb', false, ''],
      ['BlackHole 2ch', 0, 'desconhecido', true, ''],
      ['Fone de Jo\u00e3o', 1, 'bluetooth', false, 'Bluetooth:'],
    ],
  );
  assert.deepEqual(
    (await saidas()).map(({ nome, canais }) => [nome, canais]),
    [['Fone de Jo\u00e3o', 2]],
  );
});

test('the list is kept for four seconds, but a device is opened by the number that it has now', async (t) => {
  t.mock.timers.enable({ apis: ['Date'] });
  const { entradas, comoAbrir, esquecer, visto } = mac();
  // The second caller joins the listing that the first one started.
  await Promise.all([entradas(), entradas()]);
  visto.lista = 'AVFoundation audio devices:\n[0] Nova\n[1] Fone de Jo\u00e3o';
  // Asks with a plain `a` and a combining tilde for a name that the list spells with one
  // character. It is found under its new number 1, though the cached list is still valid.
  assert.equal((await comoAbrir('Fone de Joa\u0303o'))?.entrada, ':1');
  assert.equal(await comoAbrir('Mesa [8] USB'), null);
  t.mock.timers.tick(3999);
  assert.deepEqual([(await entradas()).length, visto.perfis], [4, 1]);
  // At exactly 4000 ms `Date.now() < validade` no longer holds, and the two devices of the new
  // list appear.
  t.mock.timers.tick(1);
  assert.deepEqual([(await entradas()).length, visto.perfis], [2, 2]);
  esquecer();
  await entradas();
  assert.equal(visto.perfis, 3);
});

test('Windows tells the best format of each card, and opens equal cards by their unique names', async () => {
  // The card ending in `{2}` offers two formats; 2 channels at 16 bits win over 1 at 8, and their
  // 16000 Hz bring the warning.
  const formatos = (entrada = '') =>
    entrada.endsWith('{2}')
      ? 'ch= 1, bits= 8, rate= 11025\nch= 2, bits=16, rate= 16000'
      : 'ch=8 bits=24 rate= 96000';
  const { entradas, saidas, comoAbrir } = criarInventario(
    { ...MAQUINA, sistema: 'win32', env: {} },
    {
      ffmpeg: async (args) => (args.includes('-list_devices') ? LISTA_DO_WINDOWS : formatos(args.at(-1))),
      // A bare object instead of a list has to give one output, and its null manufacturer an empty
      // string.
      programa: async () => '{"Name":"Realtek","Manufacturer":null,"Status":"ok"}',
    },
  );
  assert.deepEqual(
    (await entradas()).map((e) => [e.id, e.canais, e.bits, e.somDoComputador, e.aviso]),
    [
      ['Linha (Placa USB)', 8, 24, false, ''],
      ['Mistura estéreo', 8, 24, true, ''],
      ['Linha (Placa USB)', 2, 16, false, 'Esta entrada está em 16000 Hz — abaixo de qualidade de áudio.'],
    ],
  );
  assert.deepEqual(
    (await saidas()).map(({ nome, fabricante, ok }) => [nome, fabricante, ok]),
    [['Realtek', '', true]],
  );
  // The shared name opens the first of the equal cards; the second is reached by its unique name.
  // `undefined` is a null from `comoAbrir` seen through `?.`.
  for (const [id, entrada] of [
    ['Linha (Placa USB)', 'audio=@device_cm_{A}\\wave_{1}'],
    ['@device_cm_{A}\\wave_{2}', 'audio=@device_cm_{A}\\wave_{2}'],
    ['Mistura estéreo', 'audio=Mistura estéreo'],
    ['USB Camera', undefined],
  ] as const)
    assert.equal((await comoAbrir(id))?.entrada, entrada, id);
});

test("the computer's sound comes by the native program, by a virtual device, or with the way to get one", async () => {
  // `existe` is all that differs from the next case, so it alone decides for the native program.
  // The pattern also fixes the order of the first keys.
  assert.match(
    JSON.stringify(await mac({ existe: () => true }).somDoComputador()),
    /^{"disponivel":true,"nativa":true/,
  );
  assert.match(JSON.stringify(await mac().somDoComputador()), /"disponivel":true,"entradas".*Saída Múltipla/);
  const sem = mac();
  // Emptied before the first request, so no cached listing gets in the way.
  sem.visto.lista = '';
  assert.match(JSON.stringify(await sem.somDoComputador()), /"disponivel":false.*blackhole-2ch/);
});

test('simulated inputs exist only behind their variable', async () => {
  const com = (valor?: string) => mac({ env: { QUOBRIN_AUDIO_SIMULADO: valor }, existe: () => true });
  assert.equal(await com().comoAbrir('simulado:tom'), null);
  assert.equal((await com('1').entradas()).length, 8);
  const juntas = (await com('junto').entradas()).map(({ id }) => id);
  // Four devices of the Mac come first and the native capture fifth, so positions 3 to 5 cover
  // both seams.
  assert.deepEqual(juntas.slice(3, 6), ['Fone de Jo\u00e3o', '__som-do-computador__', 'simulado:tom']);
  const { comoAbrir } = com('1');
  // An option given twice counts with its last value: 300, not 1.
  assert.match(
    JSON.stringify(await comoAbrir('simulado:oito:atraso=1:atraso=300')),
    /"atrasoMs":300,"canaisSimulados":8/,
  );
  // `constructor` is a name that plain objects inherit, so a careless lookup in a table would find
  // something there.
  for (const id of ['simulado:tom:alto', 'simulado:constructor']) assert.equal(await comoAbrir(id), null);
});
