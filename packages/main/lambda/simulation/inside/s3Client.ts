/*
 * Builds the S3 client class that handlers get in a simulation. Each command is noted in the
 * journal first; then reads are answered from the fixtures, and changes with a fixed reply. The
 * fixtures themselves stay as they are, so a handler cannot read back what it has written.
 */
import { Readable } from 'node:stream';
import type { ObjectFixture } from '../journalRecord.ts';
import { type Command, type Journal, operationOf } from './journal.ts';

/** What S3 says of an object that was written. */
export const written = { ETag: '"simulated"', VersionId: 'simulated' };

/** A client class for S3 whose buckets hold the fixtures, and in which nothing changes. */
export function s3ClientClass(journal: Journal, fixtures: readonly ObjectFixture[]) {
  // Without fixtures it gives undefined, and the callers answer any key with the sample. Once
  // there is one fixture, an unknown bucket or key fails as it does at S3.
  const find = ({ Bucket, Key }: Command['input']): ObjectFixture | undefined => {
    if (fixtures.length === 0) return undefined;
    const found = fixtures.find(({ bucket, key }) => bucket === Bucket && key === Key);
    if (!found) throw noSuchKey(fixtures);
    return found;
  };
  const reads: Record<string, (input: Command['input']) => object> = {
    GetObject(input) {
      const fixture = find(input);
      if (!fixture) return { Body: toBody(sampleContent), ...sample };
      const { LastModified, ...head } = describe(fixture);
      return { Body: toBody(contentOf(fixture)), ...head };
    },
    HeadObject(input) {
      const fixture = find(input);
      return fixture ? describe(fixture) : { ...sample };
    },
    GetObjectTagging: () => ({ TagSet: [] }),
    ListObjectsV2({ Bucket, Prefix = '' }) {
      // All matches come at once, with no further page. Size counts the decoded bytes, not the
      // Base64 text.
      const Contents = fixtures
        .filter(({ bucket, key }) => bucket === Bucket && key.startsWith(String(Prefix)))
        .map((fixture) => ({ Key: fixture.key, Size: contentOf(fixture).length }));
      return { Contents, KeyCount: Contents.length, IsTruncated: false };
    },
  };
  return class S3Client {
    readonly config: unknown;

    constructor(config: unknown) {
      this.config = config;
    }

    async send(command: Command): Promise<object> {
      // Comes before the lookup, so that a read that fails with NoSuchKey is in the log, too.
      const wouldChange = journal.command('s3', command);
      const operation = operationOf(command.constructor.name);
      // Looks at own properties only, so that an inherited name such as toString is not taken for
      // a read.
      if (Object.hasOwn(reads, operation)) return reads[operation]!(command.input);
      // A copy, so that a handler that changes its reply does not change the next one. Reads with
      // no entry above, such as ListBuckets, get an empty object.
      return wouldChange ? { ...written } : {};
    }

    destroy(): void {}
  };
}

const sampleContent = Buffer.from('simulated object content');
const sample = { ContentType: 'application/octet-stream', ContentLength: 1024, Metadata: {} };

function contentOf({ bodyBase64 }: ObjectFixture): Buffer {
  return Buffer.from(bodyBase64, 'base64');
}

function describe(fixture: ObjectFixture) {
  const { contentType, metadata, eTag, lastModified } = fixture;
  return {
    ContentType: contentType,
    ContentLength: contentOf(fixture).length,
    Metadata: metadata ?? {},
    ETag: eTag,
    ...(lastModified && { LastModified: new Date(lastModified) }),
  };
}

function toBody(content: Buffer): Readable {
  // A stream with the helpers that the SDK adds to a body. They take the bytes from the buffer, so
  // they work repeatedly and even after the stream was read.
  return Object.assign(Readable.from([content]), {
    transformToString: async (encoding?: BufferEncoding) => content.toString(encoding),
    transformToByteArray: async () => new Uint8Array(content),
    transformToWebStream: () => new Blob([new Uint8Array(content)]).stream(),
  });
}

function noSuchKey(fixtures: readonly ObjectFixture[]): Error {
  const keys = fixtures.map(({ key }) => key).join(', ');
  const error = new Error(`The specified key does not exist (simulation has fixtures for: ${keys})`);
  // Handlers may check the name or the status 404, so the error carries both.
  return Object.assign(error, { name: 'NoSuchKey', $metadata: { httpStatusCode: 404 } });
}
