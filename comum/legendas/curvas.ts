// How a word's way from 0 to 1 runs, as a value for the preview and as a formula for FFmpeg.

/** Overshoots by a tenth before it settles. */
export const easeOutBack = (p: number): number => 1 + 2.70158 * (p - 1) ** 3 + 1.70158 * (p - 1) ** 2;
export const EB = (p: string): string => `(1+2.70158*pow((${p})-1,3)+1.70158*pow((${p})-1,2))`;

/** Brakes until it stands. */
export const easeOutCubic = (p: number): number => 1 - (1 - p) ** 3;
export const EOC = (p: string): string => `(1-pow(1-(${p}),3))`;
