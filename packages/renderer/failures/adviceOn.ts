import { adviceFor } from './adviceFor.ts';
import { problemOf } from './problemOf.ts';

/** One sentence on what is wrong and what helps; none where only the server's own words tell. */
export function adviceOn(error: Error, permission?: string): string | undefined {
  const problem = problemOf(error);
  return problem === 'unknown' ? undefined : adviceFor(problem, permission);
}
