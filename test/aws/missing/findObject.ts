import { HeadObjectCommand, type HeadObjectCommandOutput, type S3Client } from '@aws-sdk/client-s3';

/** What moto tells of an object, or of a version of it; nothing when it has none. */
export async function findObject(
  moto: S3Client,
  { bucket: Bucket, key: Key }: { bucket: string | undefined; key: string | undefined },
  VersionId?: string,
): Promise<HeadObjectCommandOutput | undefined> {
  const command = new HeadObjectCommand({ Bucket, Key, ...(VersionId && { VersionId }) });
  return await moto.send(command).catch(() => undefined);
}
