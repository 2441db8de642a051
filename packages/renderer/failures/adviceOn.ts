import { credentialsStore } from '../connections/index.ts';
import { obstacleOf } from '../requests/index.ts';
import { adviceFor } from './adviceFor.ts';

/** One sentence on what is wrong and what helps; none where only the server's own words tell. */
export function adviceOn(error: Error, permission?: string): string | undefined {
  const obstacle = obstacleOf(error);
  if (obstacle === 'unknown') return undefined;
  const { endpointUrl, region } = credentialsStore.getState();
  return adviceFor(obstacle, { endpointUrl, region, permission });
}
