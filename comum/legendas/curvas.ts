// How a word's way from 0 to 1 runs, as a piece of the formulas that film and stage share.

/** Overshoots by a tenth before it settles. */
export const EB = (p: string): string => `(1+2.70158*pow((${p})-1,3)+1.70158*pow((${p})-1,2))`;

/** Brakes until it stands. */
export const EOC = (p: string): string => `(1-pow(1-(${p}),3))`;
