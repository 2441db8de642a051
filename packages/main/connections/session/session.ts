import type { S3Client } from '@aws-sdk/client-s3';
import type { AuthMode } from '@corvane/bridge/connections/signIn.ts';

export interface SessionCredentials {
  accessKeyId: string;
  secretAccessKey: string;
  sessionToken?: string;
  region: string;
}

/** The signed-in session. It is one object for the whole run: features read it at the moment of use. */
export interface Session {
  /** The client of the session's own Region. */
  s3: S3Client | null;
  currentCredentials: SessionCredentials | null;
  currentProfileName: string | null;
  currentRegion: string | null;
  activeAuthMode: AuthMode | null;
}

/** Nobody is signed in. */
export function emptySession(): Session {
  return {
    s3: null,
    currentCredentials: null,
    currentProfileName: null,
    currentRegion: null,
    activeAuthMode: null,
  };
}
