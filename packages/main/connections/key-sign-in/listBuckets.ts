import { paginateListBuckets, type S3Client } from '@aws-sdk/client-s3';
import { httpStatusOf } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';

/** S3's own limit. */
const largestPage = 10_000;

interface ListedBucket {
  name: string;
  created: Date | undefined;
}

/**
 * Lists the buckets of a connection until the signal comes. A server that never answers must not hold up later sign-ins and
 * the logout, which wait for this one.
 */
export async function listBuckets(
  client: S3Client,
  abortSignal: AbortSignal = AbortSignal.timeout(30_000),
): Promise<ListedBucket[]> {
  try {
    // Asked for a page, AWS tells the Regions of the buckets too. Compatible servers may not know pages.
    const paging = client.config.isCustomEndpoint ? { client } : { client, pageSize: largestPage };
    const buckets: ListedBucket[] = [];
    for await (const page of paginateListBuckets(paging, {}, { abortSignal })) {
      const { Buckets, Owner, $metadata } = page;
      // To the client some web pages are an answer in which nothing stands.
      if (!Buckets && !Owner) throw new Error(notS3($metadata.httpStatusCode));
      buckets.push(
        ...(Buckets ?? []).flatMap(({ Name, CreationDate }) =>
          Name ? { name: Name, created: CreationDate } : [],
        ),
      );
    }
    return buckets;
  } catch (error) {
    if (abortSignal.aborted)
      throw codedError(
        'NoAnswer',
        'Listing buckets timed out. Check the endpoint and network access, then retry.',
      );
    throw explained(error);
  }
}

/** The names of a connection's buckets, as `listBuckets` finds them. */
export async function listBucketNames(client: S3Client, abortSignal?: AbortSignal): Promise<string[]> {
  return (await listBuckets(client, abortSignal)).map(({ name }) => name);
}

/** Waits until all three attempts to connect have failed: only that tells that there is no way to the server. */
export async function listUnlessOffline(client: S3Client): Promise<string[]> {
  return await listBucketNames(client, AbortSignal.timeout(35_000));
}

const notS3 = (status: number | undefined) =>
  `The server did not answer as S3 storage does (HTTP ${status}). Check that the endpoint is that of the S3 API, not of a web console.`;

/** By the codes of Node.js: what stands before its own words, which few users know. */
const explanations: [codes: RegExp, explanation: string][] = [
  [/^E(CONN|HOST|NET|AI_|NOTFOUND|TIMEDOUT)/, 'The server cannot be reached'],
  [/CERT|SELF_SIGNED|^UNABLE_TO_/, 'The certificate of the server is not trusted'],
];

interface ClientFailure {
  message: string;
  /** The code that S3 has given. */
  Code?: string;
  /** The code that Node.js has given. */
  code?: string;
}

/** The failure in words that a user understands. What S3 says stays as it is. */
function explained(error: unknown): unknown {
  const { Code, code = '', message } = error as ClientFailure;
  const explain = (text: string) => new Error(text, { cause: error });
  const status = httpStatusOf(error);
  if (status && !Code) return explain(notS3(status));
  if (message === 'UnknownError') return explain(messageOf(error));
  if (code === 'EPROTO') return explain('The server does not speak HTTPS at this endpoint. Check its port.');
  const known = explanations.find(([codes]) => codes.test(code));
  return known ? Object.assign(explain(`${known[1]}: ${messageOf(error)}`), { code }) : error;
}
