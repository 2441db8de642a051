/*
 * Links the sync service to background work and to the window. It first registers the service as
 * an owner of background work, which can then ask for its mirrors and start its scheduler, and
 * afterwards installs one handler for each sync request. The handlers pass a failure sentence and
 * a callback to answerCoded or answerGuarded, so the service is called inside those wrappers and
 * its result is put under a named field.
 */
import { crossProfileSyncRequests } from '@corvane/bridge/cross-profile/syncs.ts';
import type { RequestRegistry } from '@corvane/shell';
import type { BackgroundWork } from '../connections/index.ts';
import { answerCoded } from '../requests/answer.ts';
import { registerHandlers } from '../requests/bridge.ts';
import { answerGuarded } from './answerGuarded.ts';
import type { CrossProfileSyncService } from './syncs/crossProfileSyncService.ts';

interface CrossProfileSyncOptions {
  syncs: CrossProfileSyncService;
  work: Pick<BackgroundWork, 'register'>;
}

/** Answers the window's requests to keep places alike, and begins to look for runs that are due. */
export function registerCrossProfileSyncIPCHandlers(
  requests: RequestRegistry,
  { syncs, work }: CrossProfileSyncOptions,
): void {
  // The spread comes first, so listMirrors and resume below would win over members of the same
  // name from asOwner.
  work.register({
    ...syncs.asOwner('cross-profile syncs', {
      phrase: 'cross-profile syncs',
      rank: 4,
      outcome: 'Cross-profile syncs are cancelled, and their next run brings the rest.',
    }),
    listMirrors: () => syncs.listMirrors(),
    // What became due while nobody was signed in.
    resume: () => syncs.scheduler.start(),
  });
  registerHandlers(
    requests,
    crossProfileSyncRequests,
  )({
    crossProfileSyncListProfiles: () =>
      answerCoded('Could not read the syncs', () => ({ profiles: syncs.listProfiles() })),
    // The await stands inside the object, so the answer holds the saved profile and not a promise.
    crossProfileSyncSaveProfile: (input) =>
      answerCoded('Could not save the sync', async () => ({ profile: await syncs.saveProfile(input) })),
    // Types do not bind what the window sends at run time; String makes the id a text before the
    // service looks it up.
    crossProfileSyncDeleteProfile: (id) =>
      answerCoded('Could not delete the sync', () => ({ deleted: syncs.deleteProfile(String(id)) })),
    crossProfileSyncPreview: (input) =>
      answerCoded('Could not compare the two sides', async () => ({ plan: await syncs.preview(input) })),
    // The answer carries the run just as start returns it; cancel below is awaited first.
    crossProfileSyncStart: (id) =>
      answerGuarded('Could not start the sync', () => ({ run: syncs.start(String(id)) })),
    crossProfileSyncCancel: (id) =>
      answerGuarded('Could not cancel the sync', async () => ({ run: await syncs.cancel(String(id)) })),
    // Unlike the other handlers with an id, this one passes it on unchanged.
    crossProfileSyncListRuns: (id) =>
      answerCoded('Could not read the runs', () => ({ runs: syncs.listRuns(id) })),
    crossProfileSyncGetRun: (id) =>
      answerGuarded('Could not read the run', () => ({ run: syncs.getRun(String(id)) })),
  });
}
