/*
 * Offers the S3 Select dialog for an object and imports its code only when the dialog is asked
 * for.
 */
import { TableProperties } from 'lucide-react';
import type { Tool } from '../../../window/index.ts';

/** Asks an object what it holds, in SQL. */
export const s3Select: Tool = {
  id: 'object-s3-select',
  on: 'object',
  label: 'Query with S3 Select',
  icon: TableProperties,
  menu: [1, 5],
  // Goes by the key alone, ignoring case: `a.CSV.gz` passes, `a.parquet.gz` is refused. `items`
  // must not be empty.
  refusal({ items: [item] }) {
    if (/\.((csv|jsonl?)(\.(gz|gzip|bz2))?|parquet)$/i.test(item!.key)) return undefined;
    return {
      title: 'Not queryable',
      message: 'S3 Select works on .csv, .json, .jsonl and .parquet objects.',
    };
  },
  dialog: async () => (await import('./S3SelectDialog.tsx')).S3SelectDialog,
};
