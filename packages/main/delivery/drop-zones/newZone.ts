/*
 * Checks the window's input for a new drop zone and builds the record that is stored.
 * `requireZone` has to come first: it throws at the first field that does not fit, and `makeZone`
 * then trims, fills in defaults and calculates dates without checking again. Both use `plainType`,
 * so a type is judged by the form in which it is kept.
 */
import { randomUUID } from 'node:crypto';
import { type DropZone, dropZoneTemplates, type NewDropZone } from '@corvane/bridge/delivery/dropZones.ts';
import { isFilled, isText, requireInput } from '../../requests/inputs.ts';
import { fieldsOf, isRecord } from '../../requests/isRecord.ts';

const week = 604_800;
/** S3 takes no larger file in one piece. */
const largestFile = 5 * 2 ** 30;

/** Refuses what cannot be a drop zone. */
export function requireZone(input: unknown): asserts input is NewDropZone {
  // Everything is unknown until checked, and a check may rely on those before it: `name.trim()`
  // works only because `isFilled` has passed.
  const { name, bucketName, region, prefix, expiresInSeconds, note, ...rest } = fieldsOf(input);
  const { maxSizeBytes, allowedContentTypes, maxFiles, template, displayName, displayOptions } = rest;
  const isMissing = (value: unknown) => value === undefined;
  const isPositive = (value: unknown) => typeof value === 'number' && value > 0;

  requireInput(isFilled(name), 'Name is required.');
  requireInput(name.trim().length <= 100, 'Name must be 100 characters or fewer.');
  requireInput(isFilled(bucketName), 'bucketName is required.');
  requireInput(isFilled(region), 'region is required.');
  requireInput(isText(prefix), 'prefix must be a string.');
  requireInput(!prefix.includes('..'), "prefix may not contain '..'.");
  requireInput(!prefix.startsWith('/'), "prefix must not start with '/'.");

  requireInput(isPositive(expiresInSeconds), 'expiresInSeconds must be a positive number.');
  requireInput(Number(expiresInSeconds) <= week, `expiresInSeconds cannot exceed ${week} (7 days).`);
  requireInput(
    isMissing(maxSizeBytes) || isPositive(maxSizeBytes),
    'maxSizeBytes must be a positive number.',
  );
  // A missing size counts as 0 here and passes; `makeZone` gives it a default. Null was already
  // refused above, unlike for `maxFiles`.
  requireInput(Number(maxSizeBytes ?? 0) <= largestFile, `maxSizeBytes cannot exceed ${largestFile} (5 GB).`);

  requireInput(
    isMissing(allowedContentTypes) || Array.isArray(allowedContentTypes),
    'allowedContentTypes must be an array.',
  );
  requireInput(
    [allowedContentTypes ?? []]
      .flat()
      .every((type) => isFilled(type) && plainType(type) && type.length <= 100),
    'allowedContentTypes entries must be non-empty strings (use `[]` for any type).',
  );
  // Null means no limit and is also what a missing value becomes.
  requireInput(
    isMissing(maxFiles) || maxFiles === null || (isPositive(maxFiles) && Number.isInteger(maxFiles)),
    'maxFiles must be a positive integer or null.',
  );
  requireInput(Number(maxFiles ?? 0) <= 1000, 'maxFiles cannot exceed 1000.');

  requireInput(isMissing(note) || isText(note), 'note must be a string.');
  requireInput(!isText(note) || note.length <= 500, 'note cannot exceed 500 characters.');
  requireInput(
    isMissing(template) || dropZoneTemplates.some((known) => known === template),
    `template must be one of ${dropZoneTemplates.join(', ')}`,
  );
  requireInput(isMissing(displayName) || isText(displayName), 'displayName must be a string.');
  requireInput(
    !isText(displayName) || displayName.trim().length <= 100,
    'displayName must be 100 characters or fewer.',
  );
  requireInput(isMissing(displayOptions) || isRecord(displayOptions), 'displayOptions must be an object.');
  for (const key of ['showLimits', 'showTypes', 'showExpiry']) {
    const shown = fieldsOf(displayOptions)[key];
    requireInput(isMissing(shown) || typeof shown === 'boolean', `displayOptions.${key} must be a boolean.`);
  }
}

/** Makes the record of a zone that begins now. */
export function makeZone(
  { name, bucketName, prefix, expiresInSeconds, ...rest }: NewDropZone,
  { region, accountIdentifier }: Pick<DropZone, 'region' | 'accountIdentifier'>,
): DropZone {
  const { maxSizeBytes = 100 * 2 ** 20, allowedContentTypes = [], maxFiles = null } = rest;
  const { template = 'minimal', displayOptions } = rest;
  // Text of nothing but spaces becomes empty here, and the spreads below then leave the field out.
  const [note, displayName] = [rest.note?.trim(), rest.displayName?.trim()];
  // The clock is read once, so that the two dates lie exactly `expiresInSeconds` apart.
  const now = Date.now();
  // `region` and the account come from the second argument; the region in the input is not used.
  return {
    id: randomUUID(),
    name: name.trim(),
    bucketName: bucketName.trim(),
    prefix: prefix === '' || prefix.endsWith('/') ? prefix : `${prefix}/`,
    region,
    createdAt: new Date(now).toISOString(),
    expiresAt: new Date(now + expiresInSeconds * 1000).toISOString(),
    maxSizeBytes,
    allowedContentTypes: allowedContentTypes.map(plainType),
    maxFiles,
    ...(note && { note }),
    template,
    ...(displayName && { displayName }),
    ...(displayOptions && {
      displayOptions: {
        showLimits: displayOptions.showLimits ?? true,
        showTypes: displayOptions.showTypes ?? true,
        showExpiry: displayOptions.showExpiry ?? true,
      },
    }),
    accountIdentifier,
  };
}

/** A type as browsers write it. S3 compares letter by letter, and would take no file for "Image/*". */
function plainType(type: string): string {
  return type
    .trim()
    .toLowerCase()
    .replace(/^\*\/\*$|\*+$/, '');
}
