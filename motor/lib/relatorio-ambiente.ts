// What Quobrin can really do on this machine, as one file that the person may hand to someone else:
// it names neither them nor their machine. Run as a program, it writes that file.

import { principal } from './relatorio-ambiente/linha-de-comando.ts';
import { rodarSeDireto } from './sistema/direto.ts';

export { coletar, type Relatorio } from './relatorio-ambiente/coletar.ts';
export { ambiente, binarios, capacidades } from './relatorio-ambiente/inventario.ts';
export { gravar, resumoEmTexto } from './relatorio-ambiente/saida.ts';

await rodarSeDireto(import.meta.url, principal);
