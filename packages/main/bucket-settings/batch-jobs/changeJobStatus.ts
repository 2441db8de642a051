import type { RequestedJobStatus, S3Control, UpdateJobStatusCommandInput } from '@aws-sdk/client-s3-control';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';

/** What a job is called once AWS has done what was asked of it. */
const reached: Record<RequestedJobStatus, readonly (string | undefined)[]> = {
  Ready: ['Ready', 'Active', 'Completing', 'Complete'],
  Cancelled: ['Cancelling', 'Cancelled'],
};

/** Lets a job begin or ends it, and answers its status. AWS refuses to do so twice, as happens when an answer was lost. */
export async function changeJobStatus(
  control: S3Control,
  change: UpdateJobStatusCommandInput,
): Promise<string> {
  let found: string | undefined;
  const reply = await sendOrFind(
    () => control.updateJobStatus(change),
    async () => {
      const { AccountId, JobId, RequestedJobStatus } = change;
      const { Job } = await control.describeJob({ AccountId, JobId });
      found = Job?.Status;
      return !!RequestedJobStatus && reached[RequestedJobStatus].includes(found);
    },
  );
  return reply?.Status ?? found ?? '';
}
