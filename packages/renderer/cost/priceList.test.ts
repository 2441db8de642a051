/*
 * Validates the bundled price data at test time, since the module itself only casts it and would
 * let a malformed JSON record through to the estimates. Strict objects also reject misspelt or
 * unexpected fields.
 */
import { expect, it } from 'vitest';
import { z } from 'zod';
import { billableOperationCatalog, regionalS3Rates } from './priceList.ts';

const text = z.string().trim().min(1);
const operation = z.strictObject({
  title: text,
  summary: text.regex(/\.$/),
  permissions: z.array(z.string().regex(/^[a-z\d]+:[A-Z]\w+$/)).min(1),
  sourceUrl: z.url({ protocol: /^https$/, hostname: /\.aws\.amazon\.com$|^aws\.amazon\.com$/ }),
  sourceLabel: text,
  regionPricing: z.enum(['regional', 'global']),
  needsRates: z.literal(true).optional(),
  accountWide: z.literal(true).optional(),
  assumption: text.regex(/\.$/).optional(),
});
const price = z.number().positive();
/**
 * A swap of the two request prices would pass as positive numbers, so their order is checked too.
 */
const rates = z
  .strictObject({ storageGbMonth: price, put1000: price, get1000: price })
  .refine(({ put1000, get1000 }) => get1000 < put1000, 'Reading costs less than writing');

it('has whole records for all kinds of operations and all Regions', () => {
  const data = { operations: billableOperationCatalog, regions: regionalS3Rates };
  const schema = z.object({
    operations: z.map(text, operation),
    regions: z.map(z.string().regex(/^[a-z]{2}-[a-z]+-\d$/), rates),
  });
  expect(schema.safeParse(data).error).toBeUndefined();
  // The sizes are fixed on purpose of comparison: adding or removing a kind or a Region needs a
  // change here as well.
  expect([billableOperationCatalog.size, regionalS3Rates.size]).toEqual([37, 33]);
});
