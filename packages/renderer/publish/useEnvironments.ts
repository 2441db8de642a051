/*
 * Reads the environments and settles which one is worked on, from an id that is kept apart from
 * the list.
 */
import type { PublishEnvironment } from '@corvane/bridge/publish/sites.ts';
import { useKeptEdits } from '../hooks/useKeptEdits.ts';
import { dataOf, useRead } from '../requests/index.ts';

/**
 * `EnvironmentDialog` names this same key as touched by a save.
 */
export const environmentsKey = ['publishEnvironments'];

/** The account's sites, and the one that the user works on. */
export function useEnvironments() {
  const reading = useRead({
    key: environmentsKey,
    request: () => api.zavuPublishListEnvironments(),
    reason: 'The environments could not be read',
    isGlobal: true,
  });
  const [id, choose] = useKeptEdits<string>('publish environment');
  const environments: readonly PublishEnvironment[] = dataOf(reading)?.environments ?? [];
  // An id that is no longer listed falls back to the first environment; an empty list gives
  // undefined.
  const environment = environments.find((each) => each.id === id) ?? environments[0];
  return { reading, environment, choose };
}
