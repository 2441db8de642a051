/*
 * Plays the directory buckets of S3 in memory for a local AWS. Requests for the service s3express
 * reach one handler, which takes the bucket and the key from the path, then lists buckets, hands
 * out a session, or works on one bucket. Creating a bucket and asking for a session work with any
 * access key, but the rest of what concerns a single bucket needs the key of the session. The map
 * of buckets is the shared state, which tests fill through add or change directly.
 */
import { createHash } from 'node:crypto';
import { errorReply } from '../aws/awsError.ts';
import type { Answer, AwsRequest } from '../aws/index.ts';
import { escapeXml } from '../aws/xml.ts';

interface Bucket {
  region: string | undefined;
  createdAt: Date;
  objects: Map<string, Buffer>;
  /** Whether it holds parts of an upload that was never finished, which no listing shows. */
  hasUploads: boolean;
}

/** The key of all sessions. Objects are open to nobody else. */
const sessionKey = 'ASIAEXPRESSSESSION';
/**
 * One fixed time for buckets and objects alike keeps the replies the same from run to run.
 */
const modified = new Date('2026-12-31T12:00:00Z');

/** The buckets of S3 Express One Zone, which moto lacks. */
export class DirectoryBuckets {
  readonly buckets = new Map<string, Bucket>();

  /** For a local AWS. */
  readonly answers: Answer[] = [
    { match: { service: 's3express' }, reply: (request) => this.#answer(request) },
  ];

  /**
   * Replaces a bucket that already has this name. The bodies are copied, and the returned bucket
   * is the one in the map, so a caller can still set hasUploads on it.
   */
  add(name: string, region = 'us-east-1', objects: Record<string, string | Buffer> = {}): Bucket {
    const contents = Object.entries(objects).map(([key, body]) => [key, Buffer.from(body)] as const);
    const bucket = { region, createdAt: modified, objects: new Map(contents), hasUploads: false };
    this.buckets.set(name, bucket);
    return bucket;
  }

  /**
   * The order of the checks matters, as each one relies on those before it. A path "/films//a/b"
   * gives the name "films" and the key "a/b".
   */
  #answer(request: AwsRequest): Response {
    const { method, path, query, accessKeyId, region } = request;
    // The client puts a slash of its own before the key.
    const [, name = '', key = ''] = /^\/([^/]*)\/*(.*)$/s.exec(decodeURIComponent(path)) ?? [];
    if (!name) return this.#list(request);
    // Comes before the check of the access key, because a client has no session key until it gets
    // this reply.
    if ('session' in query) return new Response(session);
    const refuse = (status: number, code: string) => errorReply(request, { status, code });
    const bucket = this.buckets.get(name);
    // Creating has to precede the 404 below, since the bucket is not there yet. A name that is
    // taken gives 409 in whichever region it is.
    if (method === 'PUT' && !key) {
      if (bucket) return refuse(409, 'BucketAlreadyOwnedByYou');
      this.add(name, region);
      return new Response(null, { headers: { location: `https://${name}.example/` } });
    }
    // A bucket of another region looks just like a missing one.
    if (!bucket || bucket.region !== region) return refuse(404, 'NoSuchBucket');
    if (accessKeyId !== sessionKey) return refuse(403, 'AccessDenied');
    if (method === 'DELETE') {
      // Unfinished uploads block the deletion even when a listing comes out empty.
      if (bucket.objects.size || bucket.hasUploads) return refuse(409, 'BucketNotEmpty');
      this.buckets.delete(name);
      return new Response(null, { status: 204 });
    }
    if (!key) return method === 'HEAD' ? new Response() : listObjects(bucket, query);
    const body = bucket.objects.get(key);
    // An empty object is still a Buffer and thus truthy, so it is read and not reported as
    // missing.
    return body ? readObject(request, body, refuse) : refuse(404, 'NoSuchKey');
  }

  #list({ region, query }: AwsRequest): Response {
    const all = [...this.buckets].filter(([, bucket]) => bucket.region === region);
    // The token is the offset of the next page. With five buckets and a limit of 2, the pages
    // start at 0, 2 and 4, and the last has no token, as 6 is not below 5. Without a limit, end is
    // NaN and the page is empty.
    const start = Number(query['continuation-token'] ?? 0);
    const end = start + Number(query['max-directory-buckets']);
    const entries = all
      .slice(start, end)
      .map(
        ([name, { createdAt }]) =>
          `<Bucket><Name>${name}</Name><BucketRegion>${region}</BucketRegion><CreationDate>${createdAt.toISOString()}</CreationDate></Bucket>`,
      );
    const next = end < all.length ? `<ContinuationToken>${end}</ContinuationToken>` : '';
    return new Response(
      `<ListAllMyDirectoryBucketsResult><Buckets>${entries.join('')}</Buckets>${next}</ListAllMyDirectoryBucketsResult>`,
    );
  }
}

const session = `<CreateSessionResult><Credentials><AccessKeyId>${sessionKey}</AccessKeyId><SecretAccessKey>session secret</SecretAccessKey><SessionToken>session token</SessionToken><Expiration>2099-01-01T00:00:00Z</Expiration></Credentials></CreateSessionResult>`;

function listObjects({ objects }: Bucket, query: AwsRequest['query']): Response {
  const { prefix = '', delimiter, 'max-keys': limit, 'continuation-token': start = '0' } = query;
  const names = [...objects.keys()].filter((key) => key.startsWith(prefix));
  const shown = new Set(
    names.map((key) => {
      // The search starts behind the prefix, so that its own delimiters don't count. With the
      // prefix "a/" and the delimiter "/", the key "a/b/c" has its end at 3 and becomes "a/b/",
      // while "a/x" stays whole. The set merges keys of one folder, in the order in which they
      // were added.
      const end = delimiter ? key.indexOf(delimiter, prefix.length) : -1;
      return end < 0 ? key : key.slice(0, end + 1);
    }),
  );
  // Token and limit count entries after the merging, so a folder takes one place however many keys
  // it holds.
  const end = Number(start) + Number(limit);
  const page = [...shown].slice(Number(start), end);
  const entries = page.map((name) =>
    objects.has(name)
      ? `<Contents><Key>${escapeXml(name)}</Key><Size>${objects.get(name)!.length}</Size><LastModified>${modified.toISOString()}</LastModified><StorageClass>EXPRESS_ONEZONE</StorageClass></Contents>`
      : `<CommonPrefixes><Prefix>${escapeXml(name)}</Prefix></CommonPrefixes>`,
  );
  const isTruncated = end < shown.size;
  const next = isTruncated ? `<NextContinuationToken>${end}</NextContinuationToken>` : '';
  return new Response(
    `<ListBucketResult><KeyCount>${page.length}</KeyCount><IsTruncated>${isTruncated}</IsTruncated>${next}${entries.join('')}</ListBucketResult>`,
  );
}

function readObject(
  { method, headers }: AwsRequest,
  body: Buffer,
  refuse: (status: number, code: string) => Response,
): Response {
  const etag = `"${createHash('md5').update(body).digest('hex')}"`;
  // Without the header the etag is compared with itself and passes.
  if ((headers['if-match'] ?? etag) !== etag) return refuse(412, 'PreconditionFailed');
  // Only a range with both ends is understood; for other forms the whole body comes with status
  // 200.
  const [, first, last] = /^bytes=(\d+)-(\d+)$/.exec(headers.range ?? '') ?? [];
  if (first && Number(first) >= body.length) return refuse(416, 'InvalidRange');
  // The last byte of a range is included: "bytes=0-4" becomes subarray(0, 5). The start "0" is a
  // string that isn't empty, so it counts as a range.
  const part = first ? body.subarray(Number(first), Number(last) + 1) : body;
  return new Response(method === 'HEAD' ? null : new Uint8Array(part), {
    status: first ? 206 : 200,
    headers: {
      etag,
      'content-length': String(part.length),
      'content-type': 'text/plain',
      'last-modified': modified.toUTCString(),
    },
  });
}
