/*
 * Sets the metadata of two versions side by side in a table, and adds a sentence below when
 * `sameETag` holds for them. `versionMetadataRows` decides on the fields, their texts and whether
 * they changed; here a change only picks the colours.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { VersionRow } from '../../bucket-settings/index.ts';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '../../ui/index.ts';
import { sameETag, versionMetadataRows } from './versionMetadataRows.ts';

/** What is known of two versions without reading them. */
export function MetadataComparison({ left, right }: { left: VersionRow; right: VersionRow }) {
  // The older version must come as `left`, since the headings are fixed and nothing here sorts the
  // two. Inside the row callback, `left` and `right` are one field's texts and hide the versions
  // of the same names.
  return (
    <div className="grid gap-2">
      <div className="rounded-lg border border-line">
        <Table aria-label="Metadata comparison" className="table-fixed [--spacing-row:1.75rem]">
          <TableHeader>
            <TableRow>
              <TableHead className="w-32">Field</TableHead>
              <TableHead>Older</TableHead>
              <TableHead>Newer</TableHead>
            </TableRow>
          </TableHeader>
          <TableBody>
            {versionMetadataRows(left, right).map(({ field, left, right, changed }) => (
              <TableRow key={field}>
                <TableCell className="text-muted">{field}</TableCell>
                <MetadataCell value={left} className={changed ? 'text-danger' : ''} />
                <MetadataCell value={right} className={changed ? 'text-success' : ''} />
              </TableRow>
            ))}
          </TableBody>
        </Table>
      </div>
      {sameETag(left, right) && (
        <p className="text-muted">Both versions have the same ETag, so their bytes are identical.</p>
      )}
    </div>
  );
}

/**
 * The same text is used as content and as title, so a value that is cut off can still be read in
 * full by pointing at it.
 */
function MetadataCell({ value, className }: { value: string; className: string }) {
  const shown = visibleName(value);
  return (
    <TableCell title={shown} className={`select-text truncate tabular-nums ${className}`}>
      {shown}
    </TableCell>
  );
}
