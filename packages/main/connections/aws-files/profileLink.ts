/** How a profile can come by credentials, with the names that the user sees. */
export const PROFILE_KIND_LABELS = {
  'static-keys': 'Long-term access keys',
  'static-session-token': 'Temporary keys with a session token',
  sso: 'IAM Identity Center (sso_session)',
  'sso-legacy': 'IAM Identity Center (legacy sso_start_url)',
  'aws-login': 'AWS console sign-in (`aws login`)',
  'assume-role': 'Assume-role chain',
  'web-identity': 'Web identity token (OIDC)',
  'credential-process': 'credential_process (external command)',
  unresolvable: 'No usable credential source',
} as const;

export type ProfileKind = keyof typeof PROFILE_KIND_LABELS;

/** One link of the chain through which a profile gets its credentials. It holds no secret. */
export interface ProfileStep {
  profile: string;
  kind: ProfileKind;
  /** A sentence for the user. */
  detail: string;
  accessKeyIdHint?: string | undefined;
  roleArn?: string | undefined;
  mfaSerial?: string | undefined;
  sourceProfile?: string | undefined;
  credentialSource?: string | undefined;
  durationSeconds?: number | undefined;
  processExecutable?: string | undefined;
  ssoSession?: string | undefined;
  ssoStartUrl?: string | undefined;
  ssoRegion?: string | undefined;
  ssoAccountId?: string | undefined;
  ssoRoleName?: string | undefined;
  loginSession?: string | undefined;
}

/** What one profile of a chain adds to the inspection, and the profile to go on with. */
export interface ProfileLink {
  steps?: ProfileStep[];
  issues?: string[];
  source?: string | undefined;
}
