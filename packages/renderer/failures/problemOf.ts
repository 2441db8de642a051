import { credentialsStore } from '../connections/index.ts';
import { type Obstacle, obstacleOf } from '../requests/index.ts';

/** An obstacle, or a compatible server does not have what it was asked for. */
export type Problem = Obstacle | 'unsupported';

/** AWS means something else by most of these, such as that another account owns the bucket. */
const unsupportedCodes = /^(UNSUPPORTED_ENDPOINT|NotImplemented|MethodNotAllowed|HTTP_(405|501))$/;

/** Tells why a request failed on the active connection. */
export function problemOf(error: { code?: string | undefined; message: string }): Problem {
  const { endpointUrl } = credentialsStore.getState();
  return endpointUrl && unsupportedCodes.test(error.code ?? '') ? 'unsupported' : obstacleOf(error);
}
