import { jsonFault } from '../../json-text/index.ts';
import { listOf } from './listOf.ts';

/** What keeps a text from being a policy that can be saved; `undefined` when nothing does. */
export function policyFault(text: string): string | undefined {
  if (!text.trim()) return 'Policy cannot be empty.';
  const fault = jsonFault(text);
  if (fault) return fault;
  const policy: { Version?: unknown; Statement?: unknown } | null = JSON.parse(text);
  if (policy === null) return 'Invalid JSON: null is not a policy.';
  if (!policy.Version) return "Policy must include a 'Version' field.";
  if (!policy.Statement) return "Policy must include a 'Statement' field.";
  if (typeof policy.Statement !== 'object') return "Policy 'Statement' must be an array or object.";
  const account = findWrongAccount(text);
  return account && `${account} is no account ID: these have 12 digits, without hyphens.`;
}

/** A condition that nobody's account meets can shut out everybody, its owner too. */
function findWrongAccount(text: string): string | undefined {
  let wrong: string | undefined;
  JSON.parse(text, (name, value) => {
    if (/^aws:(principal|source|resource)account$/i.test(name))
      wrong ??= listOf(value)
        .map(String)
        .find((id) => /^[\d -]+$/.test(id) && !/^\d{12}$/.test(id));
    return value;
  });
  return wrong;
}
