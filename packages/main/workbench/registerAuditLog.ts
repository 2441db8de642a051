/*
 * Answers the window's two requests about the audit log: listing entries and exporting them as
 * CSV. Both pass the log through the same search, so with the same query they find the same
 * entries; the list is then cut to a limit, while the export holds all that was found.
 */
import {
  type AuditEntry,
  type AuditQuery,
  auditRequests,
  nameOperation,
  nameOutcome,
} from '@corvane/bridge/workbench/audit.ts';
import type { RequestRegistry, Shell, ShellWindow } from '@corvane/shell';
import { writeForOwner } from '../disk/writeForOwner.ts';
import { failureOf } from '../requests/answer.ts';
import { registerHandlers } from '../requests/bridge.ts';
import { isText, numberWithin } from '../requests/inputs.ts';
import { logged } from '../requests/loggedHandlers.ts';
import { csvCell } from '../text/csvCell.ts';
import type { AuditLog } from './auditLog.ts';

interface Services {
  audit: Pick<AuditLog, 'list'>;
  dialogs: Pick<Shell['dialogs'], 'showSaveDialog'>;
  getMainWindow: () => ShellWindow | null;
}

const readLimit = numberWithin(1, 2000, Math.round);

/** Shows the window what was changed, and writes it into a file. */
export function registerAuditLog(
  requests: RequestRegistry,
  { audit, dialogs, getMainWindow }: Services,
): void {
  registerHandlers(
    requests,
    auditRequests,
  )(
    logged({
      zavuAuditList({ limit, ...query }) {
        const found = findEntries(audit.list(), query);
        // The total is counted before the cut, so the window can tell that more was found than it
        // got.
        return { success: true, entries: found.slice(0, readLimit(limit, 100)), total: found.length };
      },

      async zavuAuditExport(query) {
        try {
          // Entries are picked before the dialog opens: what is logged while the user chooses a
          // place is not in the file.
          const found = findEntries(audit.list(), query);
          const chosen = await dialogs.showSaveDialog({
            parent: getMainWindow(),
            title: 'Export the audit log',
            defaultPath: `corvane-audit-log-${new Date().toISOString().slice(0, 10)}.csv`,
            filters: [{ name: 'CSV', extensions: ['csv'] }],
          });
          if (chosen.canceled) return { success: false, canceled: true };
          // Spreadsheets take a table for UTF-8 only with this mark.
          await writeForOwner(chosen.path, `\uFEFF${auditTable(found)}`);
          return { success: true, filePath: chosen.path, count: found.length };
        } catch (error) {
          return failureOf(error, 'The log could not be saved');
        }
      },
    }),
  );
}

/**
 * An entry must contain every word of the search, in any order and in any of its fields. Without a
 * status, all outcomes match.
 */
function findEntries(
  entries: AuditEntry[],
  { search, status }: { [Name in keyof AuditQuery]: unknown },
): AuditEntry[] {
  // Spaces at the ends leave empty strings behind: “ photos ” splits into three parts, of which
  // only “photos” is kept.
  const words = isText(search) ? search.toLowerCase().split(/\s+/).filter(Boolean) : [];
  return entries.filter((entry) => {
    if (status !== undefined && entry.status !== status) return false;
    if (words.length === 0) return true;
    const { profile, operation, resource, detail = '' } = entry;
    // The request's raw name and its readable one are both searched, so either finds the entry.
    const text = `${profile} ${operation} ${nameOperation(operation)} ${resource} ${detail}`.toLowerCase();
    return words.every((word) => text.includes(word));
  });
}

function auditTable(entries: readonly AuditEntry[]): string {
  const rows = entries.map((entry) => [
    entry.timestamp,
    entry.profile,
    nameOperation(entry.operation),
    entry.resource,
    nameOutcome(entry),
    entry.detail,
    entry.operation,
  ]);
  // The order must match that of the cells above.
  const titles = ['Time (UTC)', 'Account', 'Change', 'Where', 'Outcome', 'Detail', 'Request'];
  return [titles, ...rows].map((row) => `${row.map(csvCell).join(',')}\r\n`).join('');
}
