import { DeleteBucketCorsCommand, PutBucketCorsCommand, type S3Client } from '@aws-sdk/client-s3';
import type { CorsRule } from '@corvane/bridge/permissions/cors.ts';
import type { WholeSetting } from '../../s3/settings/replaceSeen.ts';
import { areSameCorsRules } from './corsRules.ts';
import { readCorsRules } from './readCorsRules.ts';

/** The rules for web pages that use a bucket; nothing in their place deletes them. `client` comes from `holdClient`. */
export function corsSetting(
  client: () => S3Client,
  bucketName: string,
): WholeSetting<CorsRule[], CorsRule[] | undefined> {
  const bucket = { Bucket: bucketName };
  return {
    client,
    bucketName,
    name: 'CORS rules',
    read: async () => (await readCorsRules(client(), bucketName)) ?? [],
    write: (CORSRules) =>
      CORSRules
        ? new PutBucketCorsCommand({ ...bucket, CORSConfiguration: { CORSRules } })
        : new DeleteBucketCorsCommand(bucket),
    isSame: (found, other = []) => areSameCorsRules(found, other),
  };
}
