export { JobRows } from './jobRows.ts';
export { type JobRun, Jobs } from './jobs.ts';
export { type JobListeners, LiveJob } from './liveJob.ts';
