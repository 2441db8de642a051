/*
 * Answers two requests about the past of a bucket: when it changed, and what one folder held at a
 * moment. Both check their input, then the versioning of the bucket, and only then scan. The scan
 * hands what it finds to a collector that is filled in place, and the answer joins the collector's
 * result with what the scan itself returns.
 */
import { type HistoryScope, timeTravelRequests } from '@corvane/bridge/history/timeTravel.ts';
import type { RequestRegistry } from '@corvane/shell';
import type { SignedIn } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { holdHistoryClient } from '../holdHistoryClient.ts';
import { requireMoment, requireScope } from '../requireScope.ts';
import { addChanges, buildChangeTimeline, type ChangesByHour } from './changeTimeline.ts';
import { FolderView } from './folderView.ts';
import { requireVersioning } from './requireVersioning.ts';
import { scanVersions } from './scanVersions.ts';
import { readPast } from './versionSnapshot.ts';

const day = 86_400_000;

/** Answers the window's requests to see a bucket as it was. */
export function registerTimeTravel(requests: RequestRegistry, services: SignedIn): void {
  const holdVersioned = async ({ bucketName }: HistoryScope) => {
    const client = holdHistoryClient(services);
    await requireVersioning(client(), bucketName);
    return client;
  };

  const handlers = logged<typeof timeTravelRequests>({
    timeTravelListTimeline: ({ lookbackDays, ...scope }) =>
      answerCoded('Failed to build change timeline', async () => {
        requireScope(scope);
        // Text that is no number becomes NaN, which fails both comparisons below.
        const days = Number(lookbackDays ?? 30);
        requireInput(days >= 1 && days <= 365, 'lookbackDays must be between 1 and 365');
        const since = Date.now() - days * day;
        const hours: ChangesByHour = new Map();
        // The map is complete only once this scan has ended, so the timeline is built after it.
        const scan = await scanVersions(await holdVersioned(scope), scope, (page) =>
          addChanges(hours, page, since),
        );
        return { ...scan, windows: buildChangeTimeline(hours) };
      }),

    timeTravelListAtTimestamp: ({ delimiter, ...moment }) =>
      answerCoded('Failed to build snapshot', async () => {
        const time = requireMoment(moment, 'Invalid timestamp format. Expecting ISO-8601.');
        const client = await holdVersioned(moment);
        // An empty delimiter has to become "/" as well, hence no "??": indexOf would find it right
        // after the prefix, and every key would turn into a folder without a name.
        const view = new FolderView(moment.prefix || '', delimiter || '/');
        const scan = await readPast(client, moment, time, (key, version) => view.add(key, version));
        // The view sorts and cuts its rows when shown, so this has to wait for the last key.
        return { ...(await view.show()), ...scan };
      }),
  });
  registerHandlers(requests, timeTravelRequests)(handlers);
}
