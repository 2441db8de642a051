import type { S3Client } from '@aws-sdk/client-s3';
import { createPresignedPost } from '@aws-sdk/s3-presigned-post';
import type { DropZone, SignedForm } from '@corvane/bridge/delivery/dropZones.ts';
import { keyPrefixOf } from './zoneKeys.ts';

export interface Signed {
  form: SignedForm;
  /** When S3 refuses it: with the zone, or before with the keys that have signed it. */
  endsAt: string;
  hasTemporaryKeys: boolean;
}

/** Whatever is put in its place, a key of the zone begins with what stands before. */
const anyName = '$' + '{filename}';

/**
 * Signs what lets everybody upload into a zone until it ends. `client` is one of the bucket's own Region, and `keysEndAt` is in
 * milliseconds, 0 when unknown or never.
 */
export async function signForm(client: S3Client, zone: DropZone, keysEndAt: number): Promise<Signed> {
  const keyPrefix = keyPrefixOf(zone);
  const { sessionToken, expiration } = await client.config.credentials();
  const ends = [Date.parse(zone.expiresAt), keysEndAt, expiration?.getTime() ?? 0];
  const endsAt = Math.min(...ends.filter((end) => end > 0));
  const [type = '', ...otherTypes] = zone.allowedContentTypes;
  const { url, fields } = await createPresignedPost(client, {
    Bucket: zone.bucketName,
    Key: keyPrefix + anyName,
    Conditions: [
      ['content-length-range', 0, zone.maxSizeBytes],
      // S3 can check for one beginning only. Of several, the page does.
      ['starts-with', '$Content-Type', otherTypes.length ? '' : type],
    ],
    Expires: (endsAt - Date.now()) / 1000,
  });
  const given = Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [name.toLowerCase(), value]),
  );
  const names = ['x-amz-algorithm', 'x-amz-credential', 'x-amz-date', 'policy', 'x-amz-signature'];
  if (sessionToken) names.push('x-amz-security-token');
  return {
    form: {
      url: url.endsWith('/') ? url : `${url}/`,
      fields: Object.fromEntries(names.map((name) => [name, given[name]!])),
      keyPrefix,
    },
    endsAt: new Date(endsAt).toISOString(),
    hasTemporaryKeys: !!sessionToken,
  };
}
