import { ListObjectsV2Command, type S3Client } from '@aws-sdk/client-s3';
import type { DirectoryBucketSession } from '@corvane/bridge/bucket-settings/directoryBuckets.ts';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { zoneOf } from './directoryBucketNames.ts';

/** One minute before the five that a session lasts are over. */
const renewedAfter = 4 * 60_000;

/** A bucket, and who asks for it. */
interface Probed {
  owner: Owner | undefined;
  region: string;
  bucket: string;
}

/** Remembers how the last attempt to open a session with each bucket has ended. */
export class SessionProbes {
  readonly #records = new Map<string, DirectoryBucketSession>();

  find(probed: Probed): DirectoryBucketSession | undefined {
    return this.#records.get(idOf(probed));
  }

  /** Lists a single object, for which the client opens a session if it has none. */
  async probe(client: S3Client, probed: Probed): Promise<DirectoryBucketSession> {
    const { $metadata } = await client.send(new ListObjectsV2Command({ Bucket: probed.bucket, MaxKeys: 1 }));
    const now = Date.now();
    return this.#keep(probed, {
      state: 'ready',
      checkedAt: new Date(now).toISOString(),
      refreshDueAt: new Date(now + renewedAfter).toISOString(),
      requestId: $metadata.requestId,
    });
  }

  noteFailure(probed: Probed, error: unknown): DirectoryBucketSession {
    return this.#keep(probed, {
      state: 'error',
      checkedAt: new Date().toISOString(),
      error: messageOf(error) || 'Session probe failed',
    });
  }

  #keep(
    probed: Probed,
    outcome: Omit<DirectoryBucketSession, 'bucket' | 'region' | 'zoneId'>,
  ): DirectoryBucketSession {
    const { bucket, region } = probed;
    const session = { bucket, region, zoneId: zoneOf(bucket), ...outcome };
    if (bucket && region) this.#records.set(idOf(probed), session);
    return session;
  }
}

const idOf = ({ owner, region, bucket }: Probed) => JSON.stringify([owner, region, bucket]);
