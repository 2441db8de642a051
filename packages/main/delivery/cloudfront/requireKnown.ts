import type { NormalizedSchema } from '@smithy/core/schema';
import { requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';

/**
 * Fails unless the client knows all that is in a value from the window. It would leave out the rest without a word: a misspelt
 * "WebACLId" or "Aliases" takes the firewall or the domain names off a site.
 */
export function requireKnown(value: unknown, schema: NormalizedSchema, path = ''): void {
  const requireKind = (isKind: boolean, kind: string) => requireInput(isKind, `“${path}” must be ${kind}.`);
  if (schema.isStructSchema()) {
    requireKind(isRecord(value), 'a record');
    const members = schema.getMemberSchemas();
    for (const [name, member] of Object.entries(value as object)) {
      const place = path ? `${path}.${name}` : name;
      requireInput(
        Object.hasOwn(members, name),
        `CloudFront's configuration has no “${place}”. Correct or remove it: names are taken as they are written.`,
      );
      requireKnown(member, members[name]!, place);
    }
  } else if (schema.isListSchema()) {
    requireKind(Array.isArray(value), 'a list');
    for (const [index, item] of (value as unknown[]).entries())
      requireKnown(item, schema.getValueSchema(), `${path}.${index}`);
  } else if (schema.isBooleanSchema()) requireKind(typeof value === 'boolean', 'true or false');
  else if (schema.isNumericSchema()) requireKind(typeof value === 'number', 'a number');
  else requireKind(typeof value === 'string', 'a text');
}
