/** The reply to a request that could not be done; the sentence is for the user. */
export interface Failure {
  success: false;
  error: string;
  /** There is no way to the server at the moment. */
  isOffline?: true;
}

/** A failure with the service's own code where there is one, for what depends on the reason. */
export interface CodedFailure extends Failure {
  code?: string | undefined;
}

/** The reply to a request that has nothing to tell but whether it was done. */
export type Done = { success: true } | Failure;

/** What was asked for, or why it could not be done, with the service's code. */
export type Answer<Result extends object = object> = ({ success: true } & Result) | CodedFailure;

/** The reply to a request for all jobs of one kind. */
export type JobsReply<Job> = { success: true; jobs: Job[] } | Failure;

/** The reply to a request that starts, stops or changes one job: how it stands now. */
export type JobReply<Job> = { success: true; job: Job } | CodedFailure;

/** The reply to a request that clears a list: how many rows went. */
export type Removed = { success: true; removed: number } | Failure;
