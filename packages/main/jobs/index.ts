export { JobRows, type StoredJob } from './jobRows.ts';
export { type JobRun, Jobs } from './jobs.ts';
export { KeptLines } from './keptLines.ts';
export { type JobListeners, LiveJob } from './liveJob.ts';
export { StepJournal } from './stepJournal.ts';
