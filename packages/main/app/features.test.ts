import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { expect, it } from 'vitest';
import { registerFeatures } from './features.ts';
import type { Program } from './program.ts';
import { refuseUnbuilt } from './refuseUnbuilt.ts';

it('goes on after a feature that fails, whose requests then say so', async () => {
  const requests = new RequestRegistry();
  const logged: unknown[][] = [];
  const log = { error: (...values: unknown[]) => logged.push(values) };
  const fault = new Error('no disk');
  const features = [
    {
      name: 'Drives',
      register() {
        throw fault;
      },
    },
    { name: 'Buckets', register: () => requests.handle('refreshBuckets', () => 'buckets') },
  ];
  registerFeatures(features, { shell: { log, requests } } as unknown as Program);
  refuseUnbuilt(requests);

  expect(logged).toEqual([['[App] Drives could not be made ready:', fault]]);
  const ask = (channel: string) => requests.answer({ channel, page: {} as never, frame: null }, undefined);
  expect(await ask('refreshBuckets')).toBe('buckets');
  await expect(ask('nativeDrive:status')).rejects.toThrow('not available');
});
