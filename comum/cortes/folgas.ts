// How exactly the clips of a film meet.

/** Seconds that rounding may put between two clips that touch. */
export const QUASE = 0.002;
/** Seconds. What reaches no further over the next film was not meant for it. */
export const PONTA = 0.5;
