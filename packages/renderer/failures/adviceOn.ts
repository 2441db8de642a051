import { credentialsStore } from '../connections/index.ts';
import { adviceFor } from './adviceFor.ts';
import { problemOf } from './problemOf.ts';

/** One sentence on what is wrong and what helps; none where only the server's own words tell. */
export function adviceOn(error: Error, permission?: string): string | undefined {
  const problem = problemOf(error);
  if (problem === 'unknown') return undefined;
  const { endpointUrl, region } = credentialsStore.getState();
  return adviceFor(problem, { endpointUrl, region, permission });
}
