/*
 * Shows a notice with two buttons, each of which fills in a command template and hands the text to
 * the terminal dialog.
 */
import { ListChecks } from 'lucide-react';
import { findCliTemplate } from '../../../code-runner/index.ts';
import { cliDialogStore } from '../../../connections/index.ts';
import { Button } from '../../../ui/index.ts';
import { NoSetting } from '../../setting/NoSetting.tsx';

interface Props {
  bucketName: string;
  region: string;
}

/** Stands where there are no jobs: says what they are for, and opens the terminal with the commands for them. */
export function NoBatchJobs({ bucketName, region }: Props) {
  const open = (operation: string) => {
    // One set of values serves both templates. The account id stays a placeholder for the user to
    // replace, because only the bucket and the Region are passed in.
    const given = { accountId: 'YOUR_ACCOUNT_ID', bucketName, manifestKey: 'manifest.csv', region };
    // When no template is found for the operation, the dialog is still called, with undefined in
    // place of a command.
    cliDialogStore.getState().openCLI(findCliTemplate(operation)?.template(given));
  };
  return (
    <NoSetting icon={ListChecks}>
      <span className="text-ink">No batch jobs found for this account.</span>
      <span className="max-w-prose text-balance">
        Batch Operations let you run bulk actions — tagging, copying, restoring, or deleting tags — across
        millions of objects in a single job.
      </span>
      <span className="mt-1 flex gap-2">
        <Button variant="outline" size="sm" onClick={() => open('createBatchJob')}>
          Create via CLI
        </Button>
        <Button variant="outline" size="sm" onClick={() => open('listBatchJobs')}>
          List Jobs via CLI
        </Button>
      </span>
    </NoSetting>
  );
}
