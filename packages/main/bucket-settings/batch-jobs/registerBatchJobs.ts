/*
 * Answers five requests about batch jobs. Four go through askS3Control, which hands them the
 * control client and the account id; the preview works with an S3 client instead and has its own
 * form of failure. A job usually passes through previewBatchJob, then createBatchJob with the
 * config and Region from there, then updateBatchJobStatus, which lets the suspended job begin or
 * ends it.
 */
import { batchJobRequests } from '@corvane/bridge/bucket-settings/batchJobs.ts';
import type { RequestRegistry } from '@corvane/shell';
import { extractAwsErrorCode, httpStatusOf } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { answerCoded, failureOf } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { createBatchJob } from '../../s3/createBatchJob.ts';
import { holdAwsClient } from '../heldAwsClient.ts';
import { askS3Control } from '../s3-control/askS3Control.ts';
import type { BucketSettingsServices } from '../services.ts';
import { changeJobStatus } from './changeJobStatus.ts';
import { toJobDetail, toJobSummary } from './jobForms.ts';
import { previewBatchJob } from './previewBatchJob.ts';
import { validateBatchJobConfig } from './review/validateBatchJobConfig.ts';

const features = 'Batch jobs';

/** Answers the window's requests for jobs of S3 Batch Operations. */
export function registerBatchJobs(requests: RequestRegistry, services: BucketSettingsServices): void {
  const handlers = logged<typeof batchJobRequests>({
    listBatchJobs: ({ accountId, region, jobStatuses, maxResults, nextToken }) =>
      answerCoded('Failed to list batch jobs', () =>
        askS3Control(services, { features, accountId, region }, async (control, AccountId) => {
          // A page has 20 jobs unless maxResults says otherwise, and 0 counts as unsaid. An empty
          // nextToken is left out, which asks for the first page.
          const page = await control.listJobs({
            AccountId,
            JobStatuses: jobStatuses as 'Suspended'[] | undefined,
            MaxResults: maxResults || 20,
            NextToken: nextToken || undefined,
          });
          return { jobs: (page.Jobs ?? []).map(toJobSummary), nextToken: page.NextToken };
        }),
      ),

    describeBatchJob: ({ accountId, region, jobId }) =>
      answerCoded('Failed to describe batch job', () =>
        askS3Control(services, { features, accountId, region }, async (control, AccountId) => {
          requireInput(isFilled(jobId), 'jobId is required');
          const { Job } = await control.describeJob({ AccountId, JobId: jobId });
          if (!Job) throw new Error('Job not found');
          return { job: toJobDetail(Job) };
        }),
      ),

    async previewBatchJob({ config }) {
      try {
        // The await is needed: without it, a rejection would pass by the catch below.
        return await previewBatchJob(holdAwsClient(services, features), services.clients, config);
      } catch (error) {
        const failure = failureOf(error, 'Failed to review the batch job');
        // A refused review has lists of errors and warnings, so a failure outside of it gets them
        // too, and the caller can read both alike.
        return { ...failure, errors: [failure.error], warnings: [] };
      }
    },

    createBatchJob: ({ accountId, region, config: given }) =>
      answerCoded('Failed to create batch job', async () => {
        let config = given;
        if (given?.reviewed === true) {
          // A config may have changed since its preview, as with a report that has lost its
          // settings. What goes on from here is the validator's form of it, not the given one.
          const review = validateBatchJobConfig(given);
          if (!review.ok) throw codedError('InvalidRequest', review.errors.join('\n'));
          config = review.config;
        }
        // A call without any config ends here as well, as config?.manifest is undefined then.
        requireInput(
          isRecord(config?.manifest) && isRecord(config.operation),
          'A batch job needs a manifest and an operation',
        );
        return await askS3Control(services, { features, accountId, region }, async (control, AccountId) => ({
          jobId: await createBatchJob(control, AccountId, config).catch(nameCode),
        }));
      }),

    updateBatchJobStatus: ({ accountId, region, jobId, requestedJobStatus, statusUpdateReason }) =>
      answerCoded('Failed to update batch job status', () =>
        askS3Control(services, { features, accountId, region }, async (control, AccountId) => {
          requireInput(isFilled(jobId), 'jobId is required');
          // If the answer to the change was lost, this is the status found by looking the job up,
          // which may be further on: Active after asking for Ready.
          const status = await changeJobStatus(control, {
            AccountId,
            JobId: jobId,
            RequestedJobStatus: requestedJobStatus,
            StatusUpdateReason: statusUpdateReason,
          });
          return { jobId, status };
        }),
      ),
  });
  registerHandlers(requests, batchJobRequests)(handlers);
}

/** What is wrong with a job, AWS often tells by the code alone. */
function nameCode(error: unknown): never {
  // An error without an HTTP status isn't AWS's answer and goes on unchanged. Otherwise the code
  // goes in front: AccessDenied with “Not for you.” becomes “AccessDenied: Not for you.”
  if (httpStatusOf(error) === undefined) throw error;
  const code = extractAwsErrorCode(error);
  throw codedError(code, `${code}: ${messageOf(error)}`);
}
