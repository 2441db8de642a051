import { messageOf } from '../answers/messageOf.ts';
import { adviceFor } from './adviceFor.ts';
import { missingPermission } from './missingPermission.ts';
import { problemOf } from './problemOf.ts';

/**
 * What helps, with the server's own words. Where these do not name the permission that is missing, it is the one that the
 * request needs.
 */
export function explainFailure(
  error: unknown,
  otherwise = 'The server gave no reason.',
  permission?: string,
): string {
  const message = messageOf(error, otherwise);
  const advice =
    error instanceof Error && adviceFor(problemOf(error), missingPermission(message, permission));
  return advice ? `${advice} (${message})` : message;
}
