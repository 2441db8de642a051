import { parseWholeJson } from '@corvane/bridge/wholeJson.ts';
import { isRecord } from '../../requests/isRecord.ts';

/**
 * Whether two texts are the same policy, or both are none. S3 tells a policy in words of its own: with lists in another order,
 * or a single text in place of a list of one.
 */
export function isSamePolicy(one: string | null, other: string | null): boolean {
  return plainTextOf(one) === plainTextOf(other);
}

function plainTextOf(policy: string | null): string {
  const text = policy ?? '';
  try {
    return JSON.stringify(toPlainForm(parseWholeJson(text)));
  } catch {
    // Only the blanks between its parts say nothing.
    return text.replace(/("(?:[^"\\]|\\.)*")|\s+/g, '$1');
  }
}

function toPlainForm(part: unknown, name?: string): unknown {
  if (Array.isArray(part)) {
    const items = part.map((item) => toPlainForm(item, name));
    if (items.length === 1) return items[0];
    // Statements stay in the order in which people read them.
    return items.some(isRecord) ? items : items.sort();
  }
  if (isRecord(part)) {
    const names = Object.keys(part).sort();
    return Object.fromEntries(names.map((each) => [each, toPlainForm(part[each], each)]));
  }
  // S3 writes flags and numbers as texts, and an account as its root user.
  return name === 'AWS' ? String(part).replace(/^arn:[\w-]+:iam::(\d{12}):root$/, '$1') : String(part);
}
