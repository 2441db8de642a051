import type { SavedAccount } from '../stores/savedAccount.ts';

/** What tells a saved account apart from others of its name, such as "Access key · eu-west-1". */
export function describeAccount({ authMethod, ssoAccountId = '', region }: SavedAccount): string {
  if (authMethod === 'sso') return `SSO · ${ssoAccountId}`;
  return `${authMethod === 'cli' ? 'CLI' : 'Access key'} · ${region}`;
}
