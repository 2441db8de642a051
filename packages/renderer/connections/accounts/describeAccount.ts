import type { AuthMethod, SavedAccount } from '../stores/savedAccount.ts';

/** What the ways to sign in are called. */
export const signInMethods: Readonly<Record<AuthMethod, string>> = {
  accessKey: 'Access key',
  sso: 'SSO',
  cli: 'CLI',
};

/** What tells a saved account apart from others of its name, such as "Access key · eu-west-1". */
export function describeAccount(account: SavedAccount): string {
  const { authMethod, endpointUrl, ssoAccountId = '' } = account;
  const kind = endpointUrl ? 'S3-compatible' : signInMethods[authMethod];
  return `${kind} · ${authMethod === 'sso' ? ssoAccountId : placeOfAccount(account)}`;
}

/** The Region of an account at AWS, or the server of any other. */
export function placeOfAccount({ endpointUrl, region }: SavedAccount): string {
  return endpointUrl ? (URL.parse(endpointUrl)?.host ?? endpointUrl) : region;
}

/** What the user calls it, with more where others are called the same. */
export function nameAmong(accounts: readonly SavedAccount[], account: SavedAccount): string {
  const { id, label } = account;
  const hasNamesake = accounts.some((other) => other.label === label && other.id !== id);
  return hasNamesake ? `${label} (${describeAccount(account)})` : label || id;
}
