/*
 * Lists the files of an open vault and runs the two actions on them, adding one and saving one to
 * this computer. Adding goes from the file chooser through `send` to a new vault object, which
 * `onChange` gives to the owner; the list is drawn from props and has no copy of its own here.
 * Both actions report through one label and one counted run, which feed the progress bar in the
 * footer. For that reason they share a busy flag that keeps them from overlapping.
 */
import type { OpenVault, VaultFile } from '@corvane/bridge/vault/requests.ts';
import { Download, FilePlus2 } from 'lucide-react';
import { useState } from 'react';
import { useCountedRun, useSettingChange } from '../bucket-settings/index.ts';
import { useChange } from '../requests/index.ts';
import { formatDateTime } from '../text/formatDateTime.ts';
import { pluralizeCount } from '../text/formatNumbers.ts';
import { formatObjectSize } from '../text/formatObjectSize.ts';
import {
  Button,
  DialogBody,
  FramedDialogFooter,
  IconButton,
  InlineNotice,
  ItemName,
  PageState,
  Progress,
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '../ui/index.ts';

interface Props {
  bucketName: string;
  vault: OpenVault;
  onChange: (vault: OpenVault) => void;
}

/** What is in an open vault, with ways to add files and to save them. */
export function VaultFiles({ bucketName, vault, onChange }: Props) {
  const { vaultId, files, unreadable } = vault;
  // Label for the progress bar. It is not cleared after a run, which does no harm because the
  // footer shows it only while `done` is defined.
  const [doing, setDoing] = useState('');
  // `follow` supplies the run id that goes along with a request, and `done` is the progress shown
  // for it; undefined hides the bar.
  const { done, follow } = useCountedRun();
  // Only the file's id goes into the request, along with the vault and run ids. The size is part
  // of the argument because `review` needs it.
  const send = useChange({
    request: ({ fileId }: { fileId: string; name: string; size: number }) =>
      follow((runId) => api.zavuVaultAddFile({ vaultId, fileId, runId })),
    reason: 'The file could not be added',
    name: 'Upload',
    // Describes the upload before it is made: a chosen file of 5,000 bytes is given as 5,000 bytes
    // and one object.
    review: ({ size }) => ({
      operation: 's3-upload',
      resource: `s3://${bucketName}/`,
      usage: { bytes: size, objectCount: 1 },
      details: ['The file is encrypted on this computer first, with its name.'],
    }),
    // Names the listings of the whole bucket, with no folder, as what the upload affects, since
    // the encrypted file becomes an object there too.
    touches: () => [['bucketObjects', bucketName]],
  });
  // Runs in a fixed order: choose, label, send, then update the list. The list changes only after
  // `send` has resolved, so a failed upload leaves no row behind.
  const adding = useSettingChange(
    async () => {
      const chosen = await api.zavuVaultChooseFile();
      if (!chosen.success) {
        // Closing the chooser is not a failure, so the run ends here before anything is sent;
        // other refusals are thrown with their error text.
        if ('canceled' in chosen) return undefined;
        throw new Error(chosen.error);
      }
      setDoing(`Adding ${chosen.name}`);
      const { file } = await send(chosen);
      // Spreads the old vault so that `vaultId` stays the same; a different id would make the
      // dialog close the session. The sort works on a fresh array and so leaves the props
      // untouched: with `a.txt` and `c.txt` listed, a new `b.txt` lands between them.
      onChange({
        ...vault,
        files: [...files, file].sort((one, other) => one.name.localeCompare(other.name)),
      });
      return undefined;
    },
    { title: 'Nothing was added', tellsDeclined: false },
  );
  const saving = useSettingChange(
    async ({ key, name }: VaultFile) => {
      setDoing(`Saving ${name}`);
      // The file is asked for by `key`, which also identifies its table row; `name` serves only
      // for the label.
      const reply = await follow((runId) => api.zavuVaultDownloadFile({ vaultId, key, runId }));
      if (reply.success) return { title: 'Saved', message: reply.filePath };
      // A canceled save gives no result to report, so it ends quietly. This test must come before
      // the throw, which would otherwise treat the user's own choice as an error.
      if ('canceled' in reply) return undefined;
      throw new Error(reply.error);
    },
    { title: 'The file was not saved' },
  );
  // Either action disables the add button and each row's save button, because a second run would
  // overwrite the label and progress of the first.
  const isBusy = adding.isPending || saving.isPending;
  return (
    <>
      <DialogBody className="flex flex-col gap-3">
        {adding.problem && (
          <InlineNotice variant="danger" title="Nothing was added">
            {adding.problem}
          </InlineNotice>
        )}
        {saving.problem && (
          <InlineNotice variant="danger" title="The file was not saved">
            {saving.problem}
          </InlineNotice>
        )}
        {unreadable > 0 && (
          <InlineNotice variant="warning">
            {pluralizeCount(unreadable, 'file')} here {unreadable === 1 ? 'has' : 'have'} another password.
          </InlineNotice>
        )}
        {files.length === 0 ? (
          <PageState
            variant="empty"
            title="The vault is empty"
            description="What you add shows in Browse under names that nobody can read."
            className="flex-1"
          />
        ) : (
          <div className="min-h-0 flex-1 overflow-y-auto rounded-lg border border-line [--spacing-row:var(--spacing-row-dense)]">
            <Table className="table-fixed [&_th]:sticky [&_th]:top-0 [&_th]:z-10 [&_th]:bg-floating">
              <TableHeader>
                <TableRow>
                  <TableHead>Name</TableHead>
                  <TableHead className="w-24 text-right">Size</TableHead>
                  <TableHead className="w-48">Added</TableHead>
                  <TableHead className="w-14">
                    <span className="sr-only">Save</span>
                  </TableHead>
                </TableRow>
              </TableHeader>
              <TableBody>
                {files.map((file) => (
                  <TableRow key={file.key}>
                    <TableCell>
                      <ItemName name={file.name} />
                    </TableCell>
                    <TableCell className="whitespace-nowrap text-right tabular-nums">
                      {formatObjectSize(file.size)}
                    </TableCell>
                    <TableCell className="whitespace-nowrap">
                      {file.addedAt ? formatDateTime(file.addedAt) : '—'}
                    </TableCell>
                    <TableCell>
                      <IconButton
                        label={`Save ${file.name}`}
                        disabled={isBusy}
                        onClick={() => saving.run(file)}
                      >
                        <Download aria-hidden />
                      </IconButton>
                    </TableCell>
                  </TableRow>
                ))}
              </TableBody>
            </Table>
          </div>
        )}
      </DialogBody>
      <FramedDialogFooter>
        {done !== undefined && (
          <div className="mr-auto grid min-w-0 flex-1 gap-1">
            <span className="truncate text-muted text-xs">{doing}</span>
            <Progress aria-label={doing} value={done} />
          </div>
        )}
        <Button loading={adding.isPending} disabled={isBusy} onClick={() => adding.run()}>
          <FilePlus2 aria-hidden />
          Add a file…
        </Button>
      </FramedDialogFooter>
    </>
  );
}
