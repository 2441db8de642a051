/*
 * Walks a folder's listing page by page and sorts what it meets into candidates or one of two skip
 * counts, so that a plan can tell what an index would cover before any text is read. The running
 * total of bytes decides whether a further text still fits.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { listPage } from '../../s3/listing/listPage.ts';

const textExtension =
  /\.(txt|md|csv|tsv|json|jsonl|ndjson|xml|yaml|yml|html|htm|css|js|ts|jsx|tsx|py|rb|sh|sql|log|ini|cfg|conf|toml|env)$/i;
const MiB = 1024 ** 2;
const largestObject = 2 * MiB;
const largestTotal = 250 * MiB;
const mostObjects = 5000;
const mostPages = 100;

export interface Candidate {
  key: string;
  size: number;
  eTag: string | undefined;
}

/** Lists the small texts of a folder, within fixed bounds. One that reaches these is not `complete`. */
export async function listCandidates(client: () => S3Client, bucket: string, prefix: string) {
  const found = {
    candidates: [] as Candidate[],
    totalBytes: 0,
    pages: 0,
    skippedLarge: 0,
    skippedType: 0,
    complete: false,
  };
  let ContinuationToken: string | undefined;
  do {
    const input = { Bucket: bucket, Prefix: prefix || undefined, ContinuationToken, MaxKeys: 1000 };
    const page = await listPage(client(), input);
    found.pages += 1;
    for (const { Key: key = '', Size: size = 0, ETag: eTag } of page.Contents ?? []) {
      // The type is looked at first: a photo of 5 MiB counts as skippedType, not as skippedLarge.
      if (!textExtension.test(key)) found.skippedType += 1;
      else if (size > largestObject || found.totalBytes + size > largestTotal) found.skippedLarge += 1;
      else {
        found.candidates.push({ key, size, eTag });
        found.totalBytes += size;
        // Goes back with complete still false, even when the 5000th text was the folder's last
        // object.
        if (found.candidates.length === mostObjects) return found;
      }
    }
    ContinuationToken = page.NextContinuationToken;
  } while (ContinuationToken && found.pages < mostPages);
  return { ...found, complete: !ContinuationToken };
}
