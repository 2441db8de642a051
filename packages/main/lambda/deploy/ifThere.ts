import { extractAwsErrorCode } from '../../errors/awsErrors.ts';

/** What services say of a resource that they do not have. SQS and IAM have two names for it. */
const absent = new Set([
  'ResourceNotFoundException',
  'NoSuchEntityException',
  'NoSuchEntity',
  'QueueDoesNotExist',
  'AWS.SimpleQueueService.NonExistentQueue',
]);

/** What a service answers, or nothing where it does not have it. All other failures are passed on. */
export async function ifThere<Found>(answer: Promise<Found>): Promise<Found | undefined> {
  try {
    return await answer;
  } catch (error) {
    if (isAbsent(error)) return undefined;
    throw error;
  }
}

export function isAbsent(error: unknown): boolean {
  return absent.has(extractAwsErrorCode(error)) || absent.has((error as Error)?.name);
}
