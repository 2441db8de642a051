/** Stands for the access key id of an AWS CLI login; the AWS account's id may follow. */
export const CLI_MANAGED = 'CLI_MANAGED';

/** The role behind an SSO session. */
export interface SsoMetadata {
  startUrl: string;
  identityCenterRegion: string;
  accountId: string;
  roleName: string;
  /** In milliseconds. */
  expiresAt: number;
}

/** What the window knows of a connection that the main process can keep. The secret never comes here. */
export interface Connection {
  /** A session of the AWS CLI counts as "accessKey". */
  credentialType: 'accessKey' | 'sso';
  /** A marker such as "SSO_MANAGED" when the window does not know it; empty while nobody is signed in. */
  accessKeyId: string;
  region: string;
  /** The compatible server; none means AWS. */
  endpointUrl?: string | undefined;
  forcePathStyle?: boolean | undefined;
  profileName: string;
  ssoMetadata?: SsoMetadata | undefined;
  /** The main process keeps a connection that it can sign in with again without asking for keys. */
  hasStoredSecret: boolean;
}
