import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import { type ActiveDownloads, destinationTaken, placeOf } from '../downloads/index.ts';
import type { MultiDownloadJobs } from './multiDownloadJobs.ts';

/** Lets a job be made ready and starts it. Until it ends, nobody else writes to its destination. */
export async function startJob(
  destination: string,
  prepare: () => Promise<{ id: string }>,
  { jobs, downloads }: { jobs: Pick<MultiDownloadJobs, 'start' | 'waitFor'>; downloads: ActiveDownloads },
): Promise<MultiDownloadJob> {
  const place = await placeOf(destination);
  if (!downloads.takeDestination(place)) throw new Error(destinationTaken);
  const leave = () => downloads.leaveDestination(place);
  try {
    const { id } = await prepare();
    const job = jobs.start(id);
    void jobs.waitFor(id).then(leave);
    return job;
  } catch (error) {
    leave();
    throw error;
  }
}
