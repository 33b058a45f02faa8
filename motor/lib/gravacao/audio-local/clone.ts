// Cloning a voice. A voice is biometric data: nothing is cloned without a declaration of consent, and that
// declaration is kept.

import { basename, join, resolve } from 'node:path';
import type { EstadoDoAudioLocal, PedidoDeClone, VozClonada } from '../../../../comum/api.ts';
import { escrito } from '../../../../comum/registro.ts';
import { emUmaLinha } from '../../../../comum/texto.ts';
import { existe } from '../../sistema/existe.ts';
import { gravarAtomico } from '../../sistema/gravar.ts';
import { pastaDados } from '../../sistema/plataforma.ts';
import type { PorConferir } from '../som-gerado.ts';
import { listarNeurais, slug } from './biblioteca.ts';
import { estado, indisponivel, pastaDaBiblioteca } from './estado.ts';
import { type Controle, comoTexto, naFila, rodar } from './rodar.ts';

type Clone = { motor: EstadoDoAudioLocal; dono: string; nome: string; amostra: string };

/**
 * The engine is checked first, so an incomplete request still learns that cloning is unavailable.
 * Nothing is written here, which lets `clonar` call it twice.
 */
export async function validarClone(pedido: PorConferir<PedidoDeClone>): Promise<Clone> {
  const motor = await estado();
  // `motivo` is null when the engine is ready and only the library folder is missing, hence the
  // second text.
  if (!motor.voz) throw indisponivel(motor.motivo ?? 'a biblioteca de vozes neurais não está disponível');
  // Compared with `true` itself, so the text "true" is no declaration.
  if (pedido.autorizacao !== true)
    throw new Error('para clonar é preciso declarar que a voz é sua ou que o dono autorizou por escrito');
  const dono = emUmaLinha(pedido.dono);
  if (dono.length < 3) throw new Error('diga o nome completo do dono da voz');
  // Without a name of its own the voice takes the owner's: "Zé da Silva" is stored as
  // "ze-da-silva".
  const nome = slug(pedido.nome || dono);
  if (!nome) throw new Error('dê um nome à voz (letras ou números)');
  if (await existe(join(pastaDaBiblioteca(motor.dados), `${nome}.json`)))
    throw new Error(`já existe uma voz "${nome}" na biblioteca — escolha outro nome`);
  const amostra = escrito(pedido.amostra);
  if (!(await existe(amostra)))
    throw new Error('a amostra de voz não existe — grave ou escolha um arquivo com 10 a 30 s da sua fala');
  // Made absolute because the engine runs in its own folder, where a relative path would point
  // elsewhere.
  return { motor, dono, nome, amostra: resolve(amostra) };
}

/**
 * The first check refuses a bad request without making it wait for the jobs ahead.
 */
export function clonar(pedido: PorConferir<PedidoDeClone>, controle: Controle = {}): Promise<VozClonada> {
  return naFila(async (vez) => {
    await validarClone(pedido);
    await vez;
    // A clone ahead in the queue may have taken the name, and its consent term must not be written over.
    const clone = await validarClone(pedido);
    const { motor, dono, nome, amostra } = clone;
    // The term is written before the program starts, so no voice is cloned without its declaration
    // on disk. A failure to write it stops the cloning.
    const args = ['clonar', nome, amostra, '--termo', await gravarTermo(clone), '--dono', comoTexto(dono)];
    const saida = await rodar({ raiz: motor.raiz, programa: 'estudio-voz', args }, controle);
    // The library is read again because a successful exit doesn't prove that a usable profile was
    // made. Language voices are left out, as a clone named "locucao-en" would share its `perfil`
    // with one.
    const voz = (await listarNeurais(motor)).find(({ perfil, locucao }) => perfil === nome && !locucao);
    if (!voz) throw new Error('o motor terminou mas o perfil não apareceu na biblioteca — tente de novo');
    // The transcription is a courtesy: if the program printed none it is empty, and the clone
    // still counts.
    const transcricao = /^\s*Transcrição:(.*)/m.exec(saida)?.[1]?.trim() ?? '';
    return { voz: voz.id, nome: voz.nome, perfil: nome, transcricao };
  });
}

/**
 * `nome` has been through `slug`, so the path can't leave the folder of terms.
 */
async function gravarTermo({ dono, nome, amostra }: Clone): Promise<string> {
  const termo = join(pastaDados(), 'termos-de-voz', `${nome}.txt`);
  const linhas = [
    'TERMO DE AUTORIZAÇÃO DE USO DE VOZ — Quobrin (motor de áudio local)',
    '',
    `Dono da voz: ${dono}`,
    `Perfil: ${nome}`,
    `Data: ${new Date().toISOString()}`,
    `Amostra: ${basename(amostra)}`,
    '',
    'Declaro que esta voz é minha ou que o dono dela me autorizou por escrito a criar e usar este perfil de voz sintética.',
    'O perfil fica só neste computador. Conteúdo publicado com esta voz deve informar que a locução é sintética quando a plataforma exigir.',
  ];
  // The path handed back goes straight into the program's arguments. Mode 0o600 keeps the term,
  // which names a person, from other users of the computer.
  return gravarAtomico(termo, `${linhas.join('\n')}\n`, { mode: 0o600 });
}
