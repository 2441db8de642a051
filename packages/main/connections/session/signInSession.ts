import type { S3Client } from '@aws-sdk/client-s3';
import type { EndpointConfig } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import type { AuthMode } from '@corvane/bridge/connections/signIn.ts';
import type { RegionMemory } from './regionMemory.ts';
import type { SessionCredentials } from './session.ts';

/** What a sign-in makes the session of. */
export interface NewSession {
  authMode: AuthMode;
  /** With the Region to sign in to. Placeholders under an AWS CLI login. */
  credentials: SessionCredentials;
  profileName: string | null;
  /** The endpoint of a compatible server; AWS unless given. */
  endpoint?: EndpointConfig | undefined;
  /** When the credentials expire, in milliseconds. */
  expiresAt?: number | undefined;
  /** What the sign-in has learnt of where the buckets are. */
  regions?: RegionMemory;
}

/** The one way in which sign-ins change the session, so that every part of the program sees the same one. */
export interface SignInSession {
  /**
   * Runs a sign-in once those asked for before it have ended, so that the last one asked for wins. It fails at once when the
   * user cancels it, and in less than a minute when nobody answers. As the work may go on, it asks its signal before it
   * installs anything.
   */
  signIn<Result>(work: (signal: AbortSignal) => Promise<Result>): Promise<Result>;
  /** Waits for what a sign-in needs first, such as the user who opens the keyring, until the user cancels it. */
  untilCancelled<Result>(work: () => Promise<Result>): Promise<Result>;
  /** Replaces the session in the client manager, the upload worker and wherever else it is known. */
  install(session: NewSession): S3Client;
  /** Puts renewed keys of the same identity in place, unless the session is no longer the one of `previous`. */
  renew(previous: SessionCredentials, renewed: SessionCredentials, expiresAt: number): boolean;
  /** Takes up the work of the signed-in user once the sign-in has been answered. */
  resumeWork(): void;
  /** Signs out everywhere in the program; what is saved stays. */
  clear(): void;
}
