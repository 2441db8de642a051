import { event, request } from '../declare.ts';
import type { Done } from '../failure.ts';

export interface CrossBucketCopy {
  sourceBucket: string;
  sourceKey: string;
  destBucket: string;
  destKey: string;
}

export interface CrossBucketPrefixCopy {
  sourceBucket: string;
  /** The prefix is used as it is; "photos" also takes "photos2/a". */
  sourcePrefix: string;
  destBucket: string;
  destPrefix: string;
}

/** Tells of each key whether its copy was made and verified. */
export interface PrefixCopyResult {
  success: boolean;
  /** Why nothing was copied at all. */
  error?: string | undefined;
  copied: number;
  failed: number;
  copiedKeys: string[];
  failedKeys: { key: string; error: string }[];
}

export interface PrefixCopyProgress {
  done: number;
  total: number;
  copied: number;
  failed: number;
}

/** Copies between buckets of the signed-in user. Large objects are for transfers, which can be paused. */
export const crossBucketCopyRequests = {
  tier4CrossBucketCopy: request<CrossBucketCopy, Done>('tier4:crossBucketCopy', 'changes'),
  tier4CrossBucketCopyPrefix: request<CrossBucketPrefixCopy, PrefixCopyResult>(
    'tier4:crossBucketCopyPrefix',
    'changes',
  ),
};

/** The window has no member that subscribes to it. */
export const crossBucketCopyProgress = event<PrefixCopyProgress>('crossBucketCopyPrefix:progress');
