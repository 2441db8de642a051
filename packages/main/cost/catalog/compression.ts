import type { S3Client } from '@aws-sdk/client-s3';
import { HeadObjectCommand, ListObjectsV2Command } from '@aws-sdk/client-s3';
import type { TableCompression } from '@corvane/bridge/cost/glue.ts';

/** What a look at some objects of a folder tells about how they are compressed. */
interface CompressionSample {
  compression: TableCompression;
  /** How many files were considered. */
  sampledKeys: number;
  /** They are not all compressed in the same way. */
  mixed: boolean;
}

/** How a file is compressed, as far as the end of its key tells. */
export function compressionFromKey(key: string): 'GZIP' | 'BZIP2' | undefined {
  if (/\.gz(ip)?$/i.test(key)) return 'GZIP';
  return /\.bz2$/i.test(key) ? 'BZIP2' : undefined;
}

/** Looks at up to 100 objects whose keys begin as an address such as s3://bucket/folder/ says. */
export async function detectPrefixCompression(
  client: () => S3Client,
  location: string,
): Promise<CompressionSample> {
  const [, Bucket, Prefix] = /^s3a?:\/\/([^/]+)\/?(.*)$/is.exec(location.trim()) ?? [];
  if (!Bucket) return { compression: 'NONE', sampledKeys: 0, mixed: false };
  const { Contents = [] } = await client().send(
    new ListObjectsV2Command({ Bucket, Prefix: Prefix || undefined, MaxKeys: 100 }),
  );
  const keys = Contents.flatMap(({ Key, Size }) => (Key && Size && holdsData(Key) ? [Key] : []));
  const counts = { GZIP: 0, BZIP2: 0, NONE: 0 };
  for (const key of keys) counts[compressionFromKey(key) ?? 'NONE']++;
  const sampledKeys = keys.length;
  if (counts.GZIP || counts.BZIP2) {
    return {
      compression: counts.GZIP >= counts.BZIP2 ? 'GZIP' : 'BZIP2',
      sampledKeys,
      mixed: Object.values(counts).filter(Boolean).length > 1,
    };
  }
  for (const Key of keys.slice(0, 3)) {
    const { ContentEncoding = '' } = await client().send(new HeadObjectCommand({ Bucket, Key }));
    if (/gzip/i.test(ContentEncoding)) return { compression: 'GZIP', sampledKeys, mixed: false };
  }
  return { compression: 'NONE', sampledKeys, mixed: false };
}

/** Athena reads neither folders nor what jobs leave beside their results. */
export function holdsData(key: string): boolean {
  return !key.endsWith('/') && !/(^|\/)[_.][^/]*$|\.crc$/.test(key);
}
