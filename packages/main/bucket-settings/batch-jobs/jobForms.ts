/*
 * Turns the SDK's answers about jobs into the plain forms of the bridge, with dates as ISO
 * strings. The short and the long form share what toState makes of a job. Each adds the operation
 * by itself, as a listed job has just its name there and a described one an object with its
 * settings.
 */
import type { JobDescriptor, JobListDescriptor, JobProgressSummary } from '@aws-sdk/client-s3-control';
import type {
  BatchJobDetail,
  BatchJobSummary,
  BatchProgress,
} from '@corvane/bridge/bucket-settings/batchJobs.ts';

/** A job as AWS lists it. */
export function toJobSummary({ Operation, ...job }: JobListDescriptor): BatchJobSummary {
  return { ...toState(job), operation: Operation };
}

/** A job as AWS describes it when it is asked for that one. */
export function toJobDetail({ Operation, ...job }: JobDescriptor): BatchJobDetail {
  // A manifest, location, spec or report that AWS leaves out stays undefined as a whole, rather
  // than becoming an object of empty fields.
  const { Manifest, Report, FailureReasons } = job;
  return {
    ...toState(job),
    operation: Operation,
    statusUpdateReason: job.StatusUpdateReason,
    roleArn: job.RoleArn,
    manifest: Manifest && {
      location: Manifest.Location && {
        objectArn: Manifest.Location.ObjectArn,
        eTag: Manifest.Location.ETag,
      },
      spec: Manifest.Spec && { format: Manifest.Spec.Format, fields: Manifest.Spec.Fields },
    },
    failureReasons: FailureReasons?.map(({ FailureCode, FailureReason }) => ({
      failureCode: FailureCode,
      failureReason: FailureReason,
    })),
    report: Report && {
      bucket: Report.Bucket,
      prefix: Report.Prefix,
      format: Report.Format,
      enabled: Report.Enabled,
      reportScope: Report.ReportScope,
    },
  };
}

/**
 * Takes the fields that both descriptors have. A missing JobId or Status becomes an empty string,
 * while the others may be undefined.
 */
function toState(job: Omit<JobListDescriptor, 'Operation'>) {
  return {
    jobId: job.JobId ?? '',
    description: job.Description,
    priority: job.Priority,
    status: job.Status ?? '',
    creationTime: job.CreationTime?.toISOString(),
    terminationDate: job.TerminationDate?.toISOString(),
    progressSummary: job.ProgressSummary && toProgress(job.ProgressSummary),
  };
}

function toProgress(progress: JobProgressSummary): BatchProgress {
  return {
    totalNumberOfTasks: progress.TotalNumberOfTasks,
    numberOfTasksSucceeded: progress.NumberOfTasksSucceeded,
    numberOfTasksFailed: progress.NumberOfTasksFailed,
  };
}
