import { adviceOn } from '../../failures/index.ts';
import { messageOf } from '../../messageOf.ts';

/** Why a change failed: what helps, with the server's own words, which often name the permission that is missing. */
export function reasonOf(error: unknown, unknown = 'The server gave no reason.'): string {
  const message = messageOf(error, unknown);
  const advice = error instanceof Error && adviceOn(error);
  return advice ? `${advice} (${message})` : message;
}
