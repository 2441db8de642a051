/*
 * Offers a menu that saves the report in one of two formats. The chosen format runs through
 * `useSettingChange` into `save`, which sends the scan's id and not the findings, so the report
 * itself is not passed from here.
 */
import type { BilledContext, MoneyLeaksReport } from '@corvane/bridge/money-leaks/report.ts';
import { useSettingChange } from '../../bucket-settings/index.ts';
import { useChange } from '../../requests/index.ts';
import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '../../ui/index.ts';

interface Props {
  report: MoneyLeaksReport;
  /** Printed as well when it is known. */
  billed: BilledContext | undefined;
}

/** Saves a report as a document or as a table. */
export function ExportMenu({ report: { scanId }, billed }: Props) {
  const save = useChange({
    request: async (format: 'markdown' | 'csv') => {
      // A canceled reply is turned into a success without a path, so that both outcomes can be
      // read in the same way and giving up is not treated as a failure.
      const reply = await api.moneyLeaksExportReport({ format, scanId, billed });
      // The user has changed their mind.
      return 'canceled' in reply ? { success: true as const, filePath: undefined } : reply;
    },
    reason: 'The report could not be saved',
  });
  const { run, isPending } = useSettingChange(
    async (format: 'markdown' | 'csv') => {
      const { filePath } = await save(format);
      // No path means that the user canceled, and then there is no message of a saved report.
      return filePath ? { title: 'Report saved', message: filePath } : undefined;
    },
    { title: 'Report not saved' },
  );
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button variant="ghost" className="-ml-3 mr-auto" loading={isPending}>
          Export
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start">
        <DropdownMenuItem onSelect={() => run('markdown')}>Document (Markdown)</DropdownMenuItem>
        <DropdownMenuItem onSelect={() => run('csv')}>Table (CSV)</DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
