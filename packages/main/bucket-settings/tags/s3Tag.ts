import type { Tag as S3Tag } from '@aws-sdk/client-s3';
import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';

export const toS3Tag = ({ key, value }: Tag): S3Tag => ({ Key: key, Value: value });

/** A tag of S3 as the window knows it. */
export const fromS3Tag = ({ Key = '', Value = '' }: Partial<S3Tag>): Tag => ({ key: Key, value: Value });
