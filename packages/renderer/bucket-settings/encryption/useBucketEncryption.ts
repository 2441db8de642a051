import type { EncryptionChoice } from '@corvane/bridge/bucket-settings/encryption.ts';
import { useQueryClient } from '@tanstack/react-query';
import { type ReadOptions, useChange, useRead } from '../../requests/index.ts';
import { useAnswerCache } from '../useAnswerCache.ts';
import { encryptionCostNotes } from './describeEncryption.ts';

const keyOf = ({ bucketName }: { bucketName: string }) => ['bucketEncryption', bucketName];

/** How a bucket encrypts what comes without a wish of its own; `null` when it has no such setting. */
export function useBucketEncryption(bucketName: string, options?: ReadOptions) {
  return useRead({
    key: keyOf({ bucketName }),
    request: () => api.getBucketEncryption({ bucketName }),
    reason: 'Could not read default encryption',
    select: ({ encryption }) => encryption,
    staleTime: 0,
    retries: 0,
    ...options,
  });
}

interface Change {
  bucketName: string;
  encryption: EncryptionChoice;
}

/** Changes it after the review of costs and permissions. */
export function usePutBucketEncryption() {
  const queryClient = useQueryClient();
  const { touches, show } = useAnswerCache(keyOf);
  return useChange({
    request: (change: Change) => api.putBucketEncryption({ ...change, confirm: true }),
    reason: 'S3 rejected the change.',
    name: 'Default encryption',
    review: ({ bucketName, encryption }) => ({
      operation: 's3-object-mutation',
      resource: `s3://${bucketName} default encryption`,
      usage: { requestCount: 2 },
      permissions: [
        's3:PutEncryptionConfiguration',
        's3:GetEncryptionConfiguration',
        ...(encryption.algorithm === 'AES256' ? [] : ['kms:GenerateDataKey', 'kms:Decrypt']),
      ],
      details: encryptionCostNotes(encryption),
    }),
    touches,
    async show(answer, change) {
      if ('encryption' in answer) return show(answer, change);
      // S3 could not be asked what it has now.
      void queryClient.invalidateQueries({ queryKey: keyOf(change) });
    },
  });
}
