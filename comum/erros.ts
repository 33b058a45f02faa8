// Anything can be thrown, not only errors.

export function mensagemDe(erro: unknown): string {
  return erro instanceof Error ? erro.message : String(erro);
}

/** The name that the system gives a failure, such as 'ENOENT'. */
export function codigoDoErro(erro: unknown): string | undefined {
  return erro instanceof Error && 'code' in erro && typeof erro.code === 'string' ? erro.code : undefined;
}
