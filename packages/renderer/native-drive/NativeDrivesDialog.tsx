/*
 * Shows the drives dialog: a form for the folder it was opened for, notices about what went wrong
 * or right, and the list of drives. A single call of useNativeDrives supplies the state and the
 * actions, and its result is handed on whole, so that the form and the cards share one busy flag
 * and one set of messages. The status decides what appears: the form needs a supported system, and
 * the list needs a status of any kind.
 */
import { HardDrive } from 'lucide-react';
import {
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogHeader,
  InlineNotice,
  PageState,
  Section,
} from '../ui/index.ts';
import { AddDriveForm } from './AddDriveForm.tsx';
import type { DriveTarget } from './driveReview.ts';
import { NativeDriveCard } from './NativeDriveCard.tsx';
import { type NativeDrives, useNativeDrives } from './useNativeDrives.ts';

interface Props {
  open: boolean;
  /**
   * Not called while an action is running, so the dialog stays until the outcome can be shown.
   */
  onOpenChange: (open: boolean) => void;
  /** What is to become a drive, if anything. */
  target: DriveTarget | undefined;
}

/**
 * Keyed by the labels that a status can have, with `none` standing for a null label.
 */
const descriptions = {
  Explorer: "Your buckets in Explorer's navigation pane. Files download when you open them.",
  Finder: "Your buckets in Finder's sidebar. Files download when you open them.",
  none: 'Your buckets in Finder (macOS) or Explorer (Windows). Files download when you open them.',
};

/** Adds buckets to Finder or Explorer, and shows what became of them. Mount it anew for each opening. */
export function NativeDrivesDialog({ open, onOpenChange, target }: Props) {
  // Reads only while the dialog is open. Messages and a pending removal live as long as this
  // component is mounted, so a reused one would show those of the last opening.
  const drives = useNativeDrives(open);
  // `app` can be put into any sentence, while `fileManager` is null where the system has no such
  // drives.
  const { reading, status, fileManager, app, isBusy, error, success } = drives;
  return (
    <Dialog open={open} onOpenChange={(next) => !isBusy && onOpenChange(next)}>
      <FramedDialogContent className="max-w-2xl">
        <FramedDialogHeader>
          <DialogTitle>
            <HardDrive aria-hidden />
            {app} drives
          </DialogTitle>
          <DialogDescription>{descriptions[fileManager ?? 'none']}</DialogDescription>
        </FramedDialogHeader>
        <DialogBody className="grid content-start gap-4">
          {reading.error && (
            <InlineNotice variant="danger" title="Couldn't load drives">
              {reading.error.message}
            </InlineNotice>
          )}
          {status?.supported === false && (
            <InlineNotice title={`${app} drives aren't available here`}>
              {status.reason ?? 'Not available on this computer.'}
            </InlineNotice>
          )}
          {error && (
            <InlineNotice variant="danger" title="Something needs attention">
              {error}
            </InlineNotice>
          )}
          {target && status?.supported && <AddDriveForm target={target} drives={drives} />}
          {success && <InlineNotice variant="success" title={success} />}
          {status ? (
            <OwnDrives target={target} drives={drives} />
          ) : (
            reading.isPending && <PageState variant="loading" title="Loading drives" />
          )}
        </DialogBody>
      </FramedDialogContent>
    </Dialog>
  );
}

/**
 * Also rendered for an unsupported system, where an empty list names the platforms that have such
 * drives.
 */
function OwnDrives({ target, drives }: { target: DriveTarget | undefined; drives: NativeDrives }) {
  const { status, fileManager } = drives;
  const list = status?.drives ?? [];
  const what = target?.prefix ? 'folder' : 'bucket';
  // Both texts would read “null” without a file manager, so the empty state uses them only when
  // there is one.
  const advice = target
    ? `Add this ${what} above and it appears in ${fileManager}.`
    : `Open a bucket and choose More → Add to ${fileManager}.`;
  return (
    <Section title="Your drives" count={list.length || undefined}>
      {list.length === 0 ? (
        <PageState
          variant="empty"
          icon={<HardDrive />}
          title="No drives yet"
          description={fileManager ? advice : 'Available on macOS and Windows.'}
        />
      ) : (
        <ul className="grid gap-2.5">
          {list.map((drive) => (
            <NativeDriveCard key={drive.id} drive={drive} drives={drives} />
          ))}
        </ul>
      )}
    </Section>
  );
}
