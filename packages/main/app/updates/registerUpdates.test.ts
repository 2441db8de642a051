/*
 * Calls both update requests through a client where no installed copy is found, so keepCurrent is
 * never entered and a shell with just a registry and a log is enough.
 */
import { updateRequests } from '@corvane/bridge/app/updates.ts';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { expect, it } from 'vitest';
import { BackgroundWork } from '../../connections/index.ts';
import { clientOf } from '../../testing/testClient.ts';
import { registerUpdates } from './registerUpdates.ts';

it('answers why nothing is updated while work runs, and where the program is not installed', async () => {
  const requests = new RequestRegistry();
  const work = new BackgroundWork();
  registerUpdates({ shell: { requests, log: { info() {} } }, work } as never);
  const api = clientOf(requests, updateRequests);
  const refusal = { initiated: false, reason: 'dev-mode' };
  expect(await api.autoUpdateCheck()).toEqual(refusal);
  expect(await api.autoUpdateQuitAndInstall()).toEqual(refusal);

  // The handler puts the phrases into a Set, so the second "downloads" is dropped and the order of
  // first appearance stays. Running work is also reported ahead of 'dev-mode', although no copy is
  // installed here either.
  const phrases = ['file uploads', 'downloads', 'downloads'];
  work.register({ name: 'transfers', describeWork: () => phrases.map((phrase, rank) => ({ phrase, rank })) });
  expect(await api.autoUpdateQuitAndInstall()).toEqual({
    initiated: false,
    reason: 'active-operations',
    error:
      'Pause or finish active file uploads, downloads before installing the update. Your work has not been stopped.',
  });
});
