/*
 * Shows the result of a dry run and lets the user start the sync or turn back. The preview, the
 * open state and both actions come from the `sync` prop, so the dialog keeps no state of its own.
 * The head names the profile and its address, the body gives the figures and a sample of files. A
 * truncated dry run can be looked at but not started.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  InlineNotice,
} from '../../ui/index.ts';
import { addressOf } from '../addressOf.ts';
import { FileNames } from '../FileNames.tsx';
import { formatSyncBytes } from '../formatSyncBytes.ts';
import type { PlannedSync, SyncNow } from './useSyncNow.ts';

/** Shows what the first run of a profile does, before it does anything. */
export function FirstSyncPreviewDialog({ sync }: { sync: SyncNow }) {
  const { preview, isPreviewOpen, isPending, startPreviewed, closePreview } = sync;
  // While the start is pending there is no way out: the close button is hidden, Cancel is
  // disabled, and onOpenChange ignores a request to close, which would otherwise still come from
  // the Escape key. The preview may be absent, so head and body are drawn only with one.
  return (
    <Dialog open={isPreviewOpen} onOpenChange={(next) => !next && !isPending && closePreview()}>
      <FramedDialogContent className="max-w-lg" hideClose={isPending}>
        {preview && <PreviewHead {...preview} />}
        {preview && <PreviewBody {...preview} />}
        <FramedDialogFooter>
          <Button variant="outline" disabled={isPending} onClick={closePreview}>
            Cancel
          </Button>
          <Button
            disabled={preview?.dryRun.truncated}
            loading={isPending}
            loadingText="Starting…"
            onClick={startPreviewed}
          >
            Start sync
          </Button>
        </FramedDialogFooter>
      </FramedDialogContent>
    </Dialog>
  );
}

/**
 * Name and address go through visibleName before they are shown, as does other text here that
 * comes from a profile.
 */
function PreviewHead({ profile }: PlannedSync) {
  return (
    <FramedDialogHeader>
      <DialogTitle>First sync preview</DialogTitle>
      <DialogDescription className="wrap-anywhere">
        About to sync <strong className="font-medium text-ink">{visibleName(profile.name)}</strong> →{' '}
        {visibleName(addressOf(profile))}
      </DialogDescription>
    </FramedDialogHeader>
  );
}

function PreviewBody({ dryRun }: PlannedSync) {
  // `sample` may hold fewer files than the run will touch, so the total for FileNames is taken
  // from the counts: 120 uploads and 5 deletes give 125, however many names are listed. An empty
  // sample leaves the list out.
  const { filesToUpload, filesToDelete, bytesToUpload, truncated, sample } = dryRun;
  return (
    <DialogBody className="flex flex-col gap-4">
      <dl className="grid grid-cols-3 gap-2">
        <Figure caption="Uploads" figure={formatCount(filesToUpload)} />
        <Figure caption="Deletes" figure={formatCount(filesToDelete)} isLoss={filesToDelete > 0} />
        <Figure caption="Total size" figure={formatSyncBytes(bytesToUpload)} />
      </dl>
      {truncated ? (
        <InlineNotice variant="warning" title="Preview truncated">
          The folder contains more files than the engine will sync in one pass. Add exclude patterns (e.g.{' '}
          <code>node_modules/**</code>) or pick a subfolder before continuing.
        </InlineNotice>
      ) : (
        <p className="text-muted">
          Nothing in the bucket is overwritten: a file that is there already with another content is kept, and
          shown to you as a conflict.
        </p>
      )}
      {sample.length > 0 && (
        <FileNames
          label="Files to sync"
          files={sample.map(({ relPath, size, action }) => ({
            name: relPath,
            note: action === 'delete' ? 'will be deleted from the bucket' : formatSyncBytes(size),
          }))}
          total={filesToUpload + filesToDelete}
        />
      )}
    </DialogBody>
  );
}

function Figure({ caption, figure, isLoss = false }: { caption: string; figure: string; isLoss?: boolean }) {
  // The caption stands first in the markup, as a `dt` must come before its `dd`, and
  // flex-col-reverse puts the figure above it on screen. `isLoss` turns the figure red, which the
  // body asks for only when at least one file is deleted.
  return (
    <div className="flex flex-col-reverse rounded-md border border-line px-3 py-2">
      <dt className="text-muted text-xs">{caption}</dt>
      <dd className={isLoss ? 'font-semibold text-base text-danger' : 'font-semibold text-base tabular-nums'}>
        {figure}
      </dd>
    </div>
  );
}
