import type { SavedAccount } from '../stores/savedAccount.ts';

/** What tells a saved account apart from others of its name, such as "Access key · eu-west-1". */
export function describeAccount(account: SavedAccount): string {
  const { authMethod, endpointUrl, ssoAccountId = '' } = account;
  if (authMethod === 'sso') return `SSO · ${ssoAccountId}`;
  const kind = endpointUrl ? 'S3-compatible' : authMethod === 'cli' ? 'CLI' : 'Access key';
  return `${kind} · ${placeOfAccount(account)}`;
}

/** The Region of an account at AWS, or the server of any other. */
export function placeOfAccount({ endpointUrl, region }: SavedAccount): string {
  return endpointUrl ? (URL.parse(endpointUrl)?.host ?? endpointUrl) : region;
}
