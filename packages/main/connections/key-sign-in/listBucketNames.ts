import { ListBucketsCommand, type S3Client } from '@aws-sdk/client-s3';

/**
 * Lists the buckets of a connection. A server that never answers must not hold up later sign-ins and the logout,
 * which wait for this one.
 */
export async function listBucketNames(client: S3Client, timeoutMs = 30_000): Promise<string[]> {
  const abortSignal = AbortSignal.timeout(timeoutMs);
  try {
    const { Buckets = [] } = await client.send(new ListBucketsCommand(), { abortSignal });
    return Buckets.flatMap(({ Name }) => Name || []);
  } catch (error) {
    if (!abortSignal.aborted) throw error;
    throw new Error('Listing buckets timed out. Check the endpoint and network access, then retry.');
  }
}
