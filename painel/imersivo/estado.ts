// What the desk of Simple mode shows at the moment, and the names that its parts know each other by.

export type IdDeFamilia = 'cortar' | 'texto' | 'som' | 'imagem';

export type IdDeFolha =
  'legendas' | 'velocidade' | 'filtros' | 'formato' | 'volume' | 'musica' | 'mais' | 'previa';

/** A step of the recipe that a button runs by itself. */
export type Automatica = 'pausas' | 'legenda';

type Estado = {
  /** Whether the studio is dressed for Simple mode. */
  ativo: boolean;
  /** The family whose pieces the bar over the timeline shows. */
  familia: IdDeFamilia | null;
  /** The open sheet. */
  folha: IdDeFolha | null;
  /** The run under way. */
  fazendo: Automatica | 'tudo' | null;
};

export const IM: Estado = { ativo: false, familia: null, folha: null, fazendo: null };
