/*
 * Holds the form's text, checks it and turns it into a configuration. `tierFields` ties each field
 * of days to its tier, and both functions walk it, so they treat the same fields in the same
 * order. Days stay text until then.
 */
import {
  type ArchiveTier,
  fewestArchiveDays,
  type IntelligentTieringConfiguration,
  mostArchiveDays,
} from '@corvane/bridge/bucket-settings/intelligentTiering.ts';

/** What the user fills in for a configuration of Intelligent-Tiering. */
export interface TieringDraft {
  id: string;
  prefix: string;
  /** As typed. Nothing or 0 leaves the tier out. */
  archiveDays: string;
  deepArchiveDays: string;
}

export const emptyTieringDraft: TieringDraft = {
  id: '',
  prefix: '',
  archiveDays: '90',
  deepArchiveDays: '180',
};

export const tierFields = [
  { field: 'archiveDays', accessTier: 'ARCHIVE_ACCESS', name: 'Archive Access' },
  { field: 'deepArchiveDays', accessTier: 'DEEP_ARCHIVE_ACCESS', name: 'Deep Archive Access' },
] as const satisfies { field: keyof TieringDraft; accessTier: ArchiveTier['accessTier']; name: string }[];

/** What is wrong with the days, by field. */
export function findTieringFaults(draft: TieringDraft): Partial<Record<keyof TieringDraft, string>> {
  const wrong = tierFields.filter(({ field, accessTier }) => {
    // An empty text becomes 0, which means off, while '9e' becomes NaN.
    const days = Number(draft[field]);
    const isTaken =
      Number.isInteger(days) && days >= fewestArchiveDays.get(accessTier)! && days <= mostArchiveDays;
    // NaN fails both sides and is reported. '89' is above 0 but below the fewest days, so it is
    // reported too.
    return !(days <= 0 || isTaken);
  });
  // Asked only when no field is wrong, so a mistyped number is not also called a missing tier.
  if (!wrong.length && !toTiering(draft).tierings.length)
    return { archiveDays: 'Enable at least one archive access tier' };
  return Object.fromEntries(
    wrong.map(({ field, accessTier, name }) => [
      field,
      `${name} requires a whole number between ${fewestArchiveDays.get(accessTier)} and ${mostArchiveDays} days`,
    ]),
  );
}

/** The configuration that the user wants. */
export function toTiering({ prefix, ...draft }: TieringDraft): Omit<IntelligentTieringConfiguration, 'id'> {
  // An empty prefix leaves `filter` out altogether instead of sending an empty one.
  return {
    status: 'Enabled',
    ...(prefix && { filter: { prefix } }),
    tierings: tierFields
      .map(({ field, accessTier }) => ({ accessTier, days: Number(draft[field]) }))
      .filter(({ days }) => days > 0),
  };
}
