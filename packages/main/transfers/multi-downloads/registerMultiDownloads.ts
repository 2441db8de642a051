/*
 * Connects the window's requests about downloads of many objects with the plans and jobs that
 * answer them. Planning leaves a plan in `plans`, executing it makes a job in `jobs`, and later
 * requests find that job by its id. What the jobs emit is pushed to the window as progress. Both
 * stores are made once per registration and shared by the handlers, and the jobs are also
 * registered as background work.
 */
import {
  type MultiDownloadJob,
  multiDownloadProgress,
  multiDownloadRequests,
} from '@corvane/bridge/transfers/multiDownload.ts';
import type { Shell } from '@corvane/shell';
import type { BackgroundWork } from '../../connections/index.ts';
import { answer } from '../../requests/answer.ts';
import { push, registerHandlers } from '../../requests/bridge.ts';
import type { ActiveDownloads } from '../downloads/index.ts';
import type { ObjectFetcher } from '../downloads/objectFetcher.ts';
import { DownloadPlans, type PlanServices } from './downloadPlans.ts';
import { MultiDownloadJobs } from './multiDownloadJobs.ts';
import { resumeDownload } from './resumeDownload.ts';
import type { MultiDownloadServices } from './services.ts';
import { showDownload } from './showDownload.ts';
import { startDownload } from './startDownload.ts';

interface MultiDownloadOptions extends PlanServices {
  shell: MultiDownloadServices['shell'] & Pick<Shell, 'records' | 'requests' | 'settings' | 'system'>;
  clients: PlanServices['clients'] & MultiDownloadServices['clients'];
  identity: MultiDownloadServices['identity'];
  work: Pick<BackgroundWork, 'register' | 'listJobPlaces'>;
  downloads: ActiveDownloads;
  openFetcher(signal: AbortSignal): ObjectFetcher;
  getMainWindow: MultiDownloadServices['getMainWindow'];
}

/** Answers the window's requests about downloads of many objects, and keeps it informed of them. */
export function registerMultiDownloadIPCHandlers(options: MultiDownloadOptions): void {
  const { shell, identity, work, openFetcher, getMainWindow } = options;
  const plans = new DownloadPlans(options);
  const jobs = new MultiDownloadJobs({
    shell,
    identity,
    openFetcher,
    // The window is looked up again for each push, so progress goes to the one that is open then.
    // The id is sent twice, as `id` and as `jobId`.
    emit: (job) => push(getMainWindow()?.page, multiDownloadProgress, { ...job, jobId: job.id }),
  });
  const services = { ...options, plans, jobs };
  work.register({
    ...jobs.asOwner('multi-downloads', {
      phrase: 'downloads',
      rank: 2,
      outcome: 'ZIP and folder downloads can be resumed later.',
    }),
    // Stands after the spread, so that this `release` counts even if `asOwner` returns one.
    release: () => plans.forget(),
  });

  /** The jobs that look at what has changed, or ask the user, before they go on. */
  const resuming = new Map<string, Promise<MultiDownloadJob>>();
  const resume = async (id: string) => {
    // A second request for the same job, while the first still waits for the user's answer, joins
    // the first one's promise. So one question is asked, and both requests get the same job.
    if (!resuming.has(id)) resuming.set(id, resumeDownload(id, services));
    try {
      return { job: await resuming.get(id)! };
    } finally {
      // Also done after a failure, or each later resume would get the old error again.
      resuming.delete(id);
    }
  };
  registerHandlers(
    shell.requests,
    multiDownloadRequests,
  )({
    multiDownloadPlan: (request) =>
      answer('Could not plan download', async () => ({ plan: await plans.plan(request) })),
    // `startDownload` builds its refusals itself, one of them with a code, so `answer` is not put
    // around it.
    multiDownloadExecute: (request) => startDownload(request, services),
    multiDownloadListJobs: () => answer('Could not read the downloads', () => ({ jobs: jobs.listJobs() })),
    multiDownloadHalt: (id) =>
      answer('Could not pause download', async () => ({ job: await jobs.halt(String(id)) })),
    multiDownloadResume: (id) => answer('Could not resume download', () => resume(String(id))),
    multiDownloadDiscard: (id) =>
      answer('Could not discard download', async () => {
        await jobs.discard(String(id));
        return {};
      }),
    multiDownloadShow: (id) =>
      answer('Could not show the download', async () => {
        await showDownload(jobs.getJob(String(id)), shell.system);
        return {};
      }),
    multiDownloadClearFinished: () =>
      answer('Could not clear the downloads', () => ({ removed: jobs.clearFinished() })),
  });
}
