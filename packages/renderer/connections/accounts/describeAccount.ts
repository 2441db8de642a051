import type { SavedAccount } from '../stores/savedAccount.ts';

/** What tells a saved account apart from others of its name, such as "Access key · eu-west-1". */
export function describeAccount({
  authMethod,
  ssoAccountId = '',
  region,
  endpointUrl,
}: SavedAccount): string {
  if (authMethod === 'sso') return `SSO · ${ssoAccountId}`;
  if (endpointUrl) return `S3-compatible · ${URL.parse(endpointUrl)?.host ?? endpointUrl}`;
  return `${authMethod === 'cli' ? 'CLI' : 'Access key'} · ${region}`;
}
