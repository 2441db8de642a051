import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { VersionedAddress } from '../objects/browsing.ts';
import type { RetentionMode } from './governance.ts';

/** For how long a new object is kept from being deleted: for days or years. */
export interface DefaultRetention {
  mode: RetentionMode;
  days?: number | undefined;
  years?: number | undefined;
}

export interface ObjectLockConfiguration {
  objectLockEnabled?: 'Enabled' | undefined;
  /** Missing when new objects are not locked by themselves. */
  rule?: { defaultRetention: DefaultRetention } | undefined;
}

export interface ObjectRetention {
  mode: RetentionMode;
  /** ISO text in UTC. */
  retainUntilDate: string;
}

export const objectLockRequests = {
  /** `null` when the bucket has no Object Lock. */
  getObjectLockConfiguration: request<
    { bucketName: string },
    Answer<{ configuration: ObjectLockConfiguration | null }>
  >('getObjectLockConfiguration', 'reads'),
  /** Switches Object Lock on, for good. */
  putObjectLockConfiguration: request<
    { bucketName: string; configuration: Pick<ObjectLockConfiguration, 'rule'> },
    Answer
  >('putObjectLockConfiguration', 'changes'),
  getObjectRetention: request<VersionedAddress, Answer<{ retention: ObjectRetention | null }>>(
    'getObjectRetention',
    'reads',
  ),
  putObjectRetention: request<
    VersionedAddress & {
      mode: RetentionMode;
      /** A date as text, or milliseconds since 1970. */
      retainUntilDate: string | number;
      bypassGovernanceRetention?: boolean | undefined;
    },
    Answer
  >('putObjectRetention', 'changes'),
  getObjectLegalHold: request<VersionedAddress, Answer<{ legalHold: { status: 'ON' | 'OFF' } | null }>>(
    'getObjectLegalHold',
    'reads',
  ),
  putObjectLegalHold: request<VersionedAddress & { status: 'ON' | 'OFF' }, Answer>(
    'putObjectLegalHold',
    'changes',
  ),
};
