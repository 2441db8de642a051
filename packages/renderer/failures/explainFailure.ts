import { messageOf } from '../messageOf.ts';
import { adviceFor } from './adviceFor.ts';
import { problemOf } from './problemOf.ts';

/** What helps, with the server's own words, which often name the permission that is missing. */
export function explainFailure(error: unknown, otherwise = 'The server gave no reason.'): string {
  const message = messageOf(error, otherwise);
  const advice = error instanceof Error && adviceFor(problemOf(error));
  return advice ? `${advice} (${message})` : message;
}
