/*
 * Turns a choice from the window into the configuration that the S3 client takes, leaving the id
 * to the caller. The tiers are read first, then the status, then the filter. The first rule broken
 * throws through `requireValid`, so a bad choice never gives a partial result.
 */
import type { IntelligentTieringConfiguration, IntelligentTieringFilter, Tiering } from '@aws-sdk/client-s3';
import {
  type ArchiveTier,
  fewestArchiveDays,
  type IntelligentTieringChoice,
  mostArchiveDays,
} from '@corvane/bridge/bucket-settings/intelligentTiering.ts';
import { requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { createFilter } from '../settingFilter.ts';

/** Puts what the window has sent into the form of S3, and refuses what S3 cannot do. */
export function readTieringChoice(
  sent: IntelligentTieringChoice,
): Omit<IntelligentTieringConfiguration, 'Id'> {
  // The declared type is not relied on: what is no record counts as a choice without tiers, and is
  // refused by `readTiers`.
  const { status, filter, tierings }: Partial<IntelligentTieringChoice> = isRecord(sent) ? sent : {};
  const Tierings = readTiers(tierings);
  const Status = status ?? 'Enabled';
  requireValid(
    Status === 'Enabled' || Status === 'Disabled',
    'Intelligent-Tiering status must be Enabled or Disabled',
  );
  return { Status, Filter: readFilter(filter), Tierings };
}

function readTiers(tierings: ArchiveTier[] | undefined): Tiering[] {
  const tiers = Array.isArray(tierings) ? tierings : [];
  requireValid(tiers.length > 0, 'At least one archive access tier is required');
  const known = new Set<string>();
  return tiers.map((tier) => {
    const { accessTier, days }: Partial<ArchiveTier> = tier ?? {};
    // The map also decides which tiers are supported: one that it lacks has no minimum and is
    // refused.
    const fewest = fewestArchiveDays.get(accessTier);
    requireValid(
      accessTier && fewest,
      `Unsupported Intelligent-Tiering access tier: ${accessTier || 'missing'}`,
    );
    requireValid(!known.has(accessTier), `Duplicate Intelligent-Tiering access tier: ${accessTier}`);
    known.add(accessTier);
    // Both limits are included: for `ARCHIVE_ACCESS`, 90 and 730 pass, while 89, 90.5 and 731
    // fail. Text such as `'90'` fails too, as `Number.isInteger` does not convert it.
    requireValid(
      days && Number.isInteger(days) && days >= fewest && days <= mostArchiveDays,
      `${accessTier} requires an integer threshold between ${fewest} and ${mostArchiveDays} days`,
    );
    return { AccessTier: accessTier, Days: days };
  });
}

/** For all objects, S3 wants none. */
function readFilter(filter: IntelligentTieringChoice['filter'] | null): IntelligentTieringFilter | undefined {
  const read = createFilter(filter ?? {});
  return read.Prefix === '' ? undefined : read;
}

/**
 * The `asserts` lets the compiler rely on what was checked, so `fewest` is a number by the time
 * days are compared with it.
 */
function requireValid(holds: unknown, otherwise: string): asserts holds {
  requireInput(holds, otherwise, 'ValidationError');
}
