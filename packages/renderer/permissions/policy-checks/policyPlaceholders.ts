const placeholder = new RegExp(
  [
    // AWS knows no variables with such names, so what was filled in between the braces would never match.
    String.raw`\$\{[A-Z0-9][A-Z0-9_-]*\}`,
    String.raw`\b(?:ACCOUNT_ID(?:_TO_ALLOW)?|DISTRIBUTION_ID|ROLE_NAME|YOUR_[A-Z0-9_]+|vpce-x{4,}|203\.0\.113\.0/24)\b`,
    // An ARN that a program wrote without knowing the account.
    'arn:[a-z-]+:[a-z0-9-]*:[a-z0-9-]*:(?:undefined|null)(?=:)',
  ].join('|'),
  'g',
);

/** What of a policy's text still has to be replaced by something real, in the order in which it stands there. */
export function findPolicyPlaceholders(text: string): string[] {
  return [...new Set(text.match(placeholder))];
}

/** Why a policy cannot be saved because of its placeholders. */
export function placeholderSaveError(text: string): string | undefined {
  const found = findPolicyPlaceholders(text);
  if (!found.length) return undefined;
  return `Replace the template placeholder${found.length > 1 ? 's' : ''} ${found.join(', ')} before saving.`;
}
