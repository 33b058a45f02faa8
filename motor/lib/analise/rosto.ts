// Where the person's face is, moment by moment, and the few keys by which a crop follows it. Positions and
// sizes are fractions of the frame, counted from its top left; times are seconds of the file.

export { chavesDeEnquadre, enquadrar } from './rosto/enquadre.ts';
export { disponivel, medir, motivoParaAgente, pastaDeRostos } from './rosto/medir.ts';
export { type AmostraDeRosto, escolherPrincipal } from './rosto/principal.ts';
export { limitarVelocidade, trajetoria, VEL_MAX } from './rosto/trajetoria.ts';
