/*
 * Turns the list of a bulk request into uniform targets. The length is checked first; then
 * `toTarget` converts each entry, which is tested for an empty key and for a repeat. The first bad
 * entry throws, so a list is taken whole or not at all.
 */
import type { GovernanceTarget } from '@corvane/bridge/bucket-settings/governance.ts';
import { isFilled } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { inThousands } from '../../text/inThousands.ts';

const mostTargets = 1000;

/** The objects that a request names, in their order. Refuses a list in which one is missing, or named twice. */
export function normalizeBulkTargets(input: unknown): GovernanceTarget[] {
  if (!Array.isArray(input) || input.length < 1 || input.length > mostTargets) {
    throw new Error(`Select between 1 and ${inThousands(mostTargets)} objects`);
  }
  const seen = new Set<string>();
  return input.map((entry: unknown) => {
    const target = toTarget(entry);
    if (!isFilled(target.key)) throw new Error('Object keys cannot be empty');
    // Serialized as a pair so that key and version cannot run together: `a` in version `1` gives
    // `["a","1"]`, and `a` without a version `["a",null]`. The ETag is left out, so it cannot tell
    // two targets apart.
    const version = JSON.stringify([target.key, target.versionId]);
    if (seen.has(version)) throw new Error(`Duplicate object target: ${target.key}`);
    seen.add(version);
    return target;
  });
}

function toTarget(entry: unknown): GovernanceTarget {
  if (typeof entry === 'string') return { key: entry };
  // What is neither text nor a record counts as an empty record, whose missing key then fails the
  // caller's check.
  const given = isRecord(entry) ? entry : {};
  const textOf = (name: keyof GovernanceTarget) => String(given[name] ?? '');
  const [versionId, expectedETag] = [textOf('versionId'), textOf('expectedETag')];
  return { key: textOf('key'), ...(versionId && { versionId }), ...(expectedETag && { expectedETag }) };
}
