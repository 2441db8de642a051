/*
 * Shows the log of changes as a table that can be searched, filtered by outcome and exported.
 * Search and outcome form one query, which serves both the reading and the export, so the saved
 * file follows the same filter as the table. The table reads only up to a limit and is read again
 * every five seconds.
 */
import { type AuditEntry, nameOperation, nameOutcome } from '@corvane/bridge/workbench/audit.ts';
import { Download } from 'lucide-react';
import { useDeferredValue, useState } from 'react';
import { useSettingChange } from '../../bucket-settings/index.ts';
import { useChange, useRead } from '../../requests/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import {
  Button,
  DataTable,
  ExactName,
  ModeSwitch,
  SearchField,
  StatusPill,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '../../ui/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';

/**
 * The keys other than `all` are sent as the status of the query. `all` exists only for the switch
 * and is never sent.
 */
const outcomes = { all: 'All', success: 'Done', failed: 'Failed', blocked: 'Refused' };
/**
 * Has a tone for each status. `as const` keeps the tones as literal types, which a plain object
 * would widen to string.
 */
const tones = { success: 'good', failed: 'bad', blocked: 'warn' } as const;
/**
 * Also the step for more: the button adds four pages at a time, so the limit goes from 100 to 500
 * and then to 900.
 */
const pageSize = 100;

/** What was changed through this program, on this computer. */
export function AuditLog() {
  const [search, setSearch] = useState('');
  const [outcome, setOutcome] = useState<keyof typeof outcomes>('all');
  // Stays as it is when the search or the outcome changes.
  const [limit, setLimit] = useState(pageSize);
  // The deferred search keeps typing smooth, as the reading may lag behind the field. For `all`
  // the status is left out altogether.
  const query = {
    search: useDeferredValue(search),
    ...(outcome !== 'all' && { status: outcome }),
  };
  // Query and limit are part of the key, so each combination is a reading of its own.
  const reading = useRead({
    key: ['auditLog', query, limit],
    request: () => api.zavuAuditList({ ...query, limit }),
    reason: 'The log could not be read',
    isGlobal: true,
    staleTime: 0,
    refetchInterval: 5000,
    // Keeps the earlier rows on screen while a new query or a higher limit is read. Otherwise each
    // of these would put the table back into its loading state.
    placeholderData: (last) => last,
  });
  // Closing the save dialog is no failure. A canceled reply is turned into a success without a
  // path, which `saving` then recognises. The limit is not sent, so it does not apply to the
  // export.
  const send = useChange({
    async request() {
      const reply = await api.zavuAuditExport(query);
      return 'canceled' in reply ? { success: true as const, filePath: undefined } : reply;
    },
  });
  const saving = useSettingChange(
    async () => {
      const { filePath } = await send();
      // An undefined path means that the user canceled, so no message is returned.
      return filePath === undefined ? undefined : { title: 'Log saved', message: filePath };
    },
    { title: 'Log not saved' },
  );

  // There is no data before the first answer or after a failed first reading. The defaults then
  // give a total of 0, which disables the export and hides the button for more. If only a later
  // reading fails, `isLoadingError` is false and the rows stay.
  const { entries = [], total = 0 } = reading.isPending || reading.isLoadingError ? {} : reading.data;
  // `total` can be higher than the number of rows: with 250 matches and a limit of 100 the footer
  // says 100 of 250. The empty state is given only when the reading has succeeded, and its title
  // depends on whether a filter is set.
  return (
    <WorkbenchPanel
      panel="audit-log"
      title="Audit log"
      description="What was changed, tried or refused with Corvane on this computer. The newest 10,000 entries stay here and go nowhere."
      actions={
        <Button
          variant="outline"
          size="sm"
          disabled={total === 0}
          loading={saving.isPending}
          onClick={saving.run}
        >
          <Download aria-hidden />
          Export…
        </Button>
      }
    >
      <div className="mb-3 flex flex-wrap items-center gap-2">
        <SearchField
          label="Search the log"
          placeholder="Bucket, file, account or change"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
          onClear={() => setSearch('')}
          className="max-w-80"
        />
        <ModeSwitch label="Outcome" modes={outcomes} mode={outcome} onChange={setOutcome} />
      </div>
      <DataTable
        density="dense"
        stickyHeader
        className="max-h-96"
        {...(reading.isPending && { state: 'loading', stateTitle: 'Loading the log' })}
        {...(reading.isLoadingError && {
          state: 'error',
          stateTitle: 'The log could not be read',
          stateDescription: reading.error.message,
        })}
        {...(!reading.isPending &&
          !reading.isLoadingError &&
          total === 0 && {
            state: 'empty',
            stateTitle: search || outcome !== 'all' ? 'No entry is like that' : 'Nothing was changed yet',
          })}
      >
        <TableHeader>
          <TableRow>
            {['Time', 'Change', 'Where', 'Account', 'Outcome'].map((title) => (
              <TableHead key={title}>{title}</TableHead>
            ))}
          </TableRow>
        </TableHeader>
        <TableBody>
          {entries.map((entry) => (
            <Entry key={entry.id} entry={entry} />
          ))}
        </TableBody>
      </DataTable>
      {total > entries.length && (
        <div className="mt-2 flex items-center gap-3 text-muted text-xs">
          {formatCount(entries.length)} of {formatCount(total)}
          <Button variant="ghost" size="sm" onClick={() => setLimit(limit + 4 * pageSize)}>
            Show more
          </Button>
        </div>
      )}
    </WorkbenchPanel>
  );
}

/**
 * Shows one entry as a row. A resource that merely repeats the operation is shown as a dash.
 */
function Entry({ entry }: { entry: AuditEntry }) {
  const { timestamp, operation, resource, profile, status, detail } = entry;
  // The outcome can be 'Started', for which `tones` has no entry. The row therefore checks for it
  // first, gives it a neutral tone and tells in the title where to find the end.
  const outcome = nameOutcome(entry);
  return (
    <TableRow>
      <TableCell className="whitespace-nowrap tabular-nums">{formatDateTime(timestamp)}</TableCell>
      <TableCell className="whitespace-nowrap">{nameOperation(operation)}</TableCell>
      <TableCell className="max-w-100 py-1.5">
        <span className="wrap-anywhere">{resource === operation ? '—' : <ExactName name={resource} />}</span>
        {detail && <span className="wrap-anywhere block text-muted text-xs">{detail}</span>}
      </TableCell>
      <TableCell className="max-w-50 truncate">{profile}</TableCell>
      <TableCell>
        <StatusPill
          tone={outcome === 'Started' ? 'neutral' : tones[status]}
          title={
            outcome === 'Started' ? 'How it ended stands in Transfers, or where it was started' : undefined
          }
        >
          {outcome}
        </StatusPill>
      </TableCell>
    </TableRow>
  );
}
