import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';

/** An index as S3 Vectors wants it named. */
export const addressOf = ({ bucketName: vectorBucketName, indexName }: IndexAddress) => ({
  vectorBucketName,
  indexName,
});
