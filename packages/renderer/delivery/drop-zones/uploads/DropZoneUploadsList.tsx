/*
 * Lists the files uploaded into one zone and offers the curl command for more. Two separate reads
 * feed it: the uploads, and the signed page, whose form goes to CurlCommandPanel. The refresh
 * button repeats only the first. The list passes through waiting, failure and emptiness before the
 * table is drawn, so the table can count on at least one row.
 */
import type { ListedDropZone } from '@corvane/bridge/delivery/dropZones.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { RefreshCw } from 'lucide-react';
import { ReadFailure } from '../../../bucket-settings/index.ts';
import { formatExactTime } from '../../../text/formatDateTime.ts';
import {
  DataTable,
  IconButton,
  ItemName,
  Spinner,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '../../../ui/index.ts';
import { formatDropZoneBytes } from '../formatDropZoneBytes.ts';
import { useDropZoneUploadPage, useDropZoneUploads } from '../useDropZones.ts';
import { CurlCommandPanel } from './CurlCommandPanel.tsx';

/** What has been uploaded into a zone, with a command that uploads more. */
export function DropZoneUploadsList({ zone, isActive }: { zone: ListedDropZone; isActive: boolean }) {
  // The heading shows the folder as `prefix`, while `keyPrefix` is what gets cut from the listed
  // keys. With a keyPrefix of 'in/abc-', the key 'in/abc-a.png' is shown as 'a.png'; a key that
  // begins otherwise is shown whole, and the tooltip has the full key in both cases.
  const { id, bucketName, prefix, keyPrefix } = zone;
  const reading = useDropZoneUploads(id);
  // Building the page signs a form, so it is asked for only while the zone is active. The panel
  // below tests isActive again, since a page read earlier may still be held after the zone stops
  // being active.
  const page = useDropZoneUploadPage(id, { enabled: isActive });
  // The order of the branches matters: `reading.data` is used without a check once waiting and a
  // failed first load are ruled out. The note about the first 200 repeats the maxKeys that
  // useDropZoneUploads asks for, so the two numbers must change together.
  return (
    <section className="mt-2.5 grid gap-2 border-line border-t pt-2.5">
      <div className="flex items-center justify-between gap-2">
        <h4 className="wrap-anywhere font-medium text-xs">
          Files at {visibleName(`${bucketName}/${prefix}`)}
        </h4>
        <IconButton
          compact
          label="Refresh uploads"
          loading={reading.isFetching}
          onClick={() => reading.refetch()}
        >
          <RefreshCw />
        </IconButton>
      </div>
      {isActive && page.isSuccess && (
        <CurlCommandPanel
          presigned={page.data.presigned}
          allowedContentTypes={page.data.zone.allowedContentTypes}
          expiresAt={page.data.endsAt}
        />
      )}
      {reading.isPending ? (
        <Spinner />
      ) : reading.isLoadingError ? (
        <ReadFailure what="the uploads" permission="s3:ListBucket" reading={reading} />
      ) : reading.data.uploads.length === 0 ? (
        <p className="text-muted italic">No uploads yet.</p>
      ) : (
        <DataTable density="dense" stickyHeader className="max-h-64">
          <TableHeader>
            <TableRow>
              <TableHead>Key</TableHead>
              <TableHead className="text-right">Size</TableHead>
              <TableHead className="text-right">When</TableHead>
            </TableRow>
          </TableHeader>
          <TableBody>
            {reading.data.uploads.map(({ key, size, lastModified }) => (
              <TableRow key={key}>
                <TableCell title={key} className="max-w-80 font-mono text-code">
                  <ItemName name={key.startsWith(keyPrefix) ? key.slice(keyPrefix.length) : key} />
                </TableCell>
                <TableCell className="text-right">{formatDropZoneBytes(size)}</TableCell>
                <TableCell className="text-right">{formatExactTime(lastModified)}</TableCell>
              </TableRow>
            ))}
          </TableBody>
        </DataTable>
      )}
      {reading.isSuccess && reading.data.truncated && (
        <p className="text-muted text-xs italic">Showing first 200 — more exist.</p>
      )}
    </section>
  );
}
