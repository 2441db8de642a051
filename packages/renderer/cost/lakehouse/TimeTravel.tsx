/*
 * Reads the chosen table at an earlier point, given either as a moment or as one of its snapshots.
 * Both ways meet in show, which builds the statement and passes it to the parent's dialog to run
 * at once. The list of snapshots is itself an Athena query, run directly from here when the user
 * asks for it, and its rows supply the ids for the second way.
 */
import { useState } from 'react';
import { useSettingChange } from '../../bucket-settings/index.ts';
import { useChange } from '../../requests/index.ts';
import { formatExactTime } from '../../text/formatDateTime.ts';
import { Button, FieldHint, InlineNotice, TextField } from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard, WorkbenchPanel } from '../../workbench/index.ts';
import type { AskedQuery } from '../queries/askedQuery.ts';
import { runAthenaQuery } from '../queries/runAthenaQuery.ts';
import { useAthenaConfig } from '../queries/useAthenaConfig.ts';
import { readSnapshots, type Snapshot, snapshotsQuery } from './snapshots.ts';
import { buildTimeTravelQuery, catalogOfTableBucket } from './tableStatements.ts';
import type { ChosenTable } from './useTableChoice.ts';

interface Props {
  table: ChosenTable | undefined;
  onAsk: (query: AskedQuery) => void;
}

/** Shows the chosen table as it was at an earlier moment. */
export function TimeTravel({ table, onAsk }: Props) {
  return (
    <WorkbenchPanel
      panel="table-time-travel"
      title="The table as it was"
      description="Each change leaves a snapshot, and Athena can read the table as it was then. It bills what it reads, 10 MB at least."
    >
      {table ? (
        <Moments table={table} onAsk={onAsk} />
      ) : (
        <p className="text-muted">Choose a table above to see what was in it earlier.</p>
      )}
    </WorkbenchPanel>
  );
}

function Moments({ table, onAsk }: { table: ChosenTable; onAsk: Props['onAsk'] }) {
  const isReadOnly = useReadOnlyProfileGuard();
  // This and the other state belongs to one table: the parent gives the panel a new key for each
  // choice, which clears it.
  const [moment, setMoment] = useState('');
  const [fault, setFault] = useState<string>();
  // Undefined means not listed yet and shows nothing, whereas an empty list shows that the table
  // has no snapshots.
  const [snapshots, setSnapshots] = useState<readonly Snapshot[]>();
  const listing = useSnapshotListing(table, setSnapshots);
  // A moment comes from the form as local text like 2026-12-24T18:00 and ends up in a FOR
  // TIMESTAMP AS OF clause; a version is the id of a snapshot.
  const show = (mode: 'version' | 'timestamp', value: string) => {
    try {
      const catalog = catalogOfTableBucket(table.bucketName);
      const draft = buildTimeTravelQuery(table.namespace, table.name, mode, value, catalog);
      // Marked to run at once because the statement only reads. The fault is cleared after this
      // call, so an earlier message goes away only when a statement could be built.
      onAsk({ draft, runsAtOnce: true });
      setFault(undefined);
    } catch (error) {
      // A value that the builder refuses lands here before any query was asked for, and is
      // explained below the form.
      setFault((error as Error).message);
    }
  };
  // A read-only profile disables the form and the snapshot buttons together, since each of them
  // leads to a query.
  return (
    <div className="grid gap-4">
      {isReadOnly && <ReadOnlyReason what="running queries" />}
      <fieldset disabled={isReadOnly} className="contents">
        <form
          className="flex flex-wrap items-end gap-2"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and reload the page.
            event.preventDefault();
            show('timestamp', moment);
          }}
        >
          <TextField
            label="Moment"
            type="datetime-local"
            className="w-56"
            value={moment}
            onChange={setMoment}
          />
          <Button type="submit">Show the table</Button>
          <Button variant="outline" loading={listing.isPending} onClick={listing.run}>
            List its snapshots
          </Button>
        </form>
        {fault && <FieldHint variant="error">{fault}</FieldHint>}
        {listing.problem && (
          <InlineNotice variant="danger" title="The snapshots could not be listed">
            {listing.problem}
          </InlineNotice>
        )}
        {snapshots && <SnapshotList snapshots={snapshots} onShow={(id) => show('version', id)} />}
      </fieldset>
    </div>
  );
}

/**
 * Joins two layers: useChange wraps the Athena request and its review details, and
 * useSettingChange wraps the run with its pending state and problem text. The caller gets the rows
 * through onListed, not as a return value.
 */
function useSnapshotListing(table: ChosenTable, onListed: (snapshots: readonly Snapshot[]) => void) {
  const { region, workGroup, resultLocation } = useAthenaConfig();
  const list = useChange({
    request: async () => {
      const queryString = snapshotsQuery(catalogOfTableBucket(table.bucketName), table.namespace, table.name);
      // Waits for the rows themselves instead of opening the dialog, because they are turned into
      // buttons here.
      return await runAthenaQuery(api, {
        region,
        queryString,
        workGroup,
        outputLocation: resultLocation,
      });
    },
    name: 'Listing of snapshots',
    review: () => ({
      operation: 'athena-query',
      region,
      resource: `${table.namespace}.${table.name}`,
      details: ['Reads which snapshots the table has, not what is in them'],
    }),
  });
  return useSettingChange(
    async () => {
      // If the query fails, the await throws before onListed, so a list from an earlier run stays
      // as it was. The columns are looked up by name, so their order in the result does not
      // matter.
      onListed(readSnapshots(await list()));
      // An upkeep change returns a title and message at this point; here the list that appears is
      // the answer.
      return undefined;
    },
    { title: 'The snapshots could not be listed', tellsDeclined: false },
  );
}

function SnapshotList({
  snapshots,
  onShow,
}: {
  snapshots: readonly Snapshot[];
  onShow: (id: string) => void;
}) {
  if (snapshots.length === 0)
    return <p className="text-muted">The table has no snapshots: nothing was written yet.</p>;
  // The first row may be called the newest only because snapshotsQuery sorts by committed_at in
  // descending order. The id stays text all the way: Iceberg ids are 64-bit and can exceed what a
  // JavaScript number holds exactly.
  return (
    <ul aria-label="Snapshots" className="max-h-80 overflow-y-auto rounded-lg border border-line bg-surface">
      {snapshots.map(({ id, committedAt, operation }, index) => (
        <li key={id} className="flex items-center gap-3 px-3 py-1.5 not-last:border-line not-last:border-b">
          <span className="w-52 shrink-0 tabular-nums">{formatExactTime(committedAt)}</span>
          <span className="mr-auto text-muted">
            {operation}
            {index === 0 && ' · the newest'}
          </span>
          <Button
            size="sm"
            variant="outline"
            aria-label={`Show the table of ${formatExactTime(committedAt)}`}
            onClick={() => onShow(id)}
          >
            Show
          </Button>
        </li>
      ))}
    </ul>
  );
}
