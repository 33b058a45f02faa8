// Where the engine listens, so that the desktop shell and an agent ask for the same engine as the command line.

/** When another program holds it, the engine takes the next free one. */
export const PORTA_DO_MOTOR = 4318;
