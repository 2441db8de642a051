import { ask, request } from '../declare.ts';
import type { Done, Failure } from '../failure.ts';
import type { Metadata } from './secret.ts';
import type { AuthMode, SignInResult } from './signIn.ts';

/** Whether secrets may be written to disk, and what protects them there. */
export interface SecretStorageStatus {
  available: boolean;
  persistence: 'os-protected' | 'session-only';
  backend: string;
  /** Only when not available: the explanation for the user. */
  reason?: string;
}

/** The connection that is signed in again at the next start. Further fields are kept as given. */
export interface StoredCredentials {
  credentialType: 'accessKey';
  accessKeyId: string;
  secretAccessKey: string;
  sessionToken?: string | undefined;
  region: string;
  profileName: string;
  endpointUrl?: string | undefined;
  forcePathStyle?: boolean | undefined;
}

/** A connection that the user keeps. Further fields are kept as given. */
export interface SavedAccount {
  id: string;
  label: string;
  authMethod: AuthMode;
  accessKeyId?: string | undefined;
  /** With an access-key account only, and never sent to the window. */
  secretAccessKey?: string | undefined;
  sessionToken?: string | undefined;
  profileName?: string | undefined;
  region?: string | undefined;
  endpointUrl?: string | undefined;
  forcePathStyle?: boolean | undefined;
  ssoStartUrl?: string | undefined;
  ssoRegion?: string | undefined;
  ssoAccountId?: string | undefined;
  ssoRoleName?: string | undefined;
}

/** Whom AWS takes an account for; nothing of it at a compatible server. */
export interface AccountIdentity {
  awsAccountId?: string | undefined;
  arn?: string | undefined;
  userId?: string | undefined;
}

/** A record as the window gets it: without its secrets. */
export type WithoutSecret<Stored> = Metadata<Stored> & {
  hasSecret: boolean;
  requiresReauthentication: boolean;
};

type Saved = { success: true; storage: SecretStorageStatus } | Failure;

/** Keeping the connection that is signed in again at the next start, and the saved accounts. */
export const credentialStorageRequests = {
  secureStoreStatus: ask<{ success: true } & SecretStorageStatus>('secureStore:status', 'reads'),
  secureStoreSaveCredentials: request<StoredCredentials, Saved>('secureStore:saveCredentials', 'reads'),
  secureStoreGetCredentials: ask<
    { success: true; credentials: WithoutSecret<StoredCredentials> | null } | Failure
  >('secureStore:getCredentials', 'reads'),
  secureStoreClearCredentials: ask<Done>('secureStore:clearCredentials', 'reads'),
  /** Takes the whole list. */
  secureStoreSaveAccounts: request<SavedAccount[], Saved>('secureStore:saveAccounts', 'reads'),
  secureStoreGetAccounts: ask<{ success: true; accounts: WithoutSecret<SavedAccount>[] } | Failure>(
    'secureStore:getAccounts',
    'reads',
  ),
  secureStoreClearAccounts: ask<Done>('secureStore:clearAccounts', 'reads'),
};

export const savedCredentialRequests = {
  ...credentialStorageRequests,
  /** Signs in as the last time, also without a network: then the buckets are not known yet. */
  secureStoreActivateCredentials: ask<SignInResult<string[] | undefined>>(
    'secureStore:activateCredentials',
    'reads',
  ),
  /** Takes the account's id. */
  secureStoreActivateAccount: request<string, SignInResult>('secureStore:activateAccount', 'reads'),
};
