import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** What S3 may refuse on a bucket although its objects or its policy would be public. */
export const publicAccessBlockFlags = [
  'BlockPublicAcls',
  'IgnorePublicAcls',
  'BlockPublicPolicy',
  'RestrictPublicBuckets',
] as const;

/** What a bucket refuses of rights for everybody. */
export type PublicAccessBlock = {
  [Flag in (typeof publicAccessBlockFlags)[number]]?: boolean | undefined;
};

export const publicAccessBlockRequests = {
  /** `null` when the bucket has no such setting. Its account may have one all the same. */
  getPublicAccessBlock: request<{ bucketName: string }, Answer<{ config: PublicAccessBlock | null }>>(
    'getPublicAccessBlock',
    'reads',
  ),
  /**
   * Flags that are left out stay as they are. `seen` is what the user began with. With another setting by now, nothing is
   * written: "SettingsChanged".
   */
  putPublicAccessBlock: request<
    { bucketName: string; config: PublicAccessBlock; seen: PublicAccessBlock | null },
    Answer
  >('putPublicAccessBlock', 'changes'),
  deletePublicAccessBlock: request<{ bucketName: string; confirm: boolean }, Answer>(
    'deletePublicAccessBlock',
    'changes',
  ),
};
