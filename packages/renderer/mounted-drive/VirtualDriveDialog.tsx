/*
 * Builds the dialog that mounts the shown bucket folder and lists active drives, retained caches
 * and offline pins. useDriveStatus supplies what is known about the computer and its drives, and
 * useDriveActions carries out the requests and is handed reload, so both hooks feed the same view.
 * The form state lives here because two parts need it: NewDriveForm edits and mounts it, and
 * OfflinePins pins with the same values. When the prerequisites are known and not ready, Missing
 * explains what to install.
 */
import type { PrerequisiteStatus } from '@corvane/bridge/mounted-drive/setup.ts';
import { HardDrive, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { FileManagerLink } from '../native-drive/index.ts';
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
  Section,
  StatusBadge,
} from '../ui/index.ts';
import { openExternalLink, type ToolDialogProps } from '../window/index.ts';
import { CacheCard } from './CacheCard.tsx';
import { type DriveForm, emptyDriveForm, hasPasswords } from './driveForm.ts';
import { MountCard } from './MountCard.tsx';
import { NewDriveForm } from './NewDriveForm.tsx';
import { OfflinePins } from './OfflinePins.tsx';
import { VirtualDriveSetupGuide } from './setup/VirtualDriveSetupGuide.tsx';
import { useDriveActions } from './useDriveActions.ts';
import { useDriveStatus } from './useDriveStatus.ts';

/** Mounts the shown folder as one of this computer, and shows all drives with what they have left. */
export function VirtualDriveDialog({ isOpen, onOpenChange, bucketName, currentPath }: ToolDialogProps) {
  // Holds the mount path of the drive being unmounted, or undefined when there is none. It picks
  // the card that shows as unmounting, the wording of the busy footer and the flag given to
  // useDriveStatus.
  const [unmounting, setUnmounting] = useState<string>();
  const [form, setForm] = useState<DriveForm>(emptyDriveForm);
  const { prerequisites, status, isLoading, reload } = useDriveStatus(unmounting !== undefined);
  // The folder comes from the dialog's props, so pins and mounts apply to the folder on display,
  // not to something typed in the form. The label is undefined until a status has arrived.
  const actions = useDriveActions(
    { bucket: bucketName, prefix: currentPath },
    status?.nativeStatus.label,
    reload,
  );
  const { outcome, isBusy } = actions;
  // Until the first status arrives all three lists are empty, which keeps the alert, drive and
  // cache sections out of the dialog and titles the form "Mount this folder".
  const { mounts = [], caches = [], events = [] } = status ?? {};
  // Filtering has to come before the cut. From finished, A, B, finished, C, D this keeps A, B, C;
  // cutting first would leave only A and B.
  const alerts = events.filter(({ type }) => type !== 'uploads-finished').slice(0, 3);
  // The card decides about force and it is passed on unchanged. The path is set before the wait
  // and cleared after it, so the card and the footer show the unmounting for as long as the
  // request runs.
  const unmount = async (mountPath: string, force?: boolean) => {
    setUnmounting(mountPath);
    await actions.unmount(mountPath, force);
    setUnmounting(undefined);
  };
  // Handed to actions.mount as its callback. It empties the folder and both passwords but keeps
  // the write, encryption and cache choices for another mount.
  const forget = () => setForm({ ...form, mountPath: '', cryptPassword: '', cryptSaltPassword: '' });

  // Closing is ignored while an action runs: with open false and isBusy true the condition fails
  // and onOpenChange isn't called. Pinning and mounting have different conditions: a pin needs an
  // rclone path and acceptable passwords, while the mount form needs prerequisites.ready to be
  // exactly true, so it stays unready while they are still unknown. In the footer a running action
  // hides the outcome of the one before.
  return (
    <Dialog open={isOpen} onOpenChange={(open) => (open || !isBusy) && onOpenChange(open)}>
      <FramedDialogContent className="max-w-3xl">
        <FramedDialogHeader>
          <DialogTitle>
            <HardDrive aria-hidden className="mr-2 inline size-4 align-[-0.15em] text-muted" />
            Optional virtual drive
          </DialogTitle>
          <DialogDescription>
            Mount this S3 prefix at a folder of your choice as a real OS filesystem through rclone.
          </DialogDescription>
        </FramedDialogHeader>
        <DialogBody className="grid content-start gap-5">
          <InlineNotice title="Read-only by default">
            Corvane does not install kernel extensions or drivers.{' '}
            {prerequisites?.mountMethod === 'nfsmount'
              ? "This Mac mounts through its built-in NFS client, so macFUSE isn't needed."
              : "rclone needs the operating system's FUSE layer."}
            <FileManagerLink
              target={{ bucket: bucketName, prefix: currentPath }}
              onLeave={() => onOpenChange(false)}
            />
          </InlineNotice>
          {prerequisites && !prerequisites.ready && (
            <Missing prerequisites={prerequisites} isChecking={isLoading} onRecheck={reload} />
          )}
          {alerts.length > 0 && (
            <section aria-label="Virtual drive alerts" className="grid gap-1.5 text-warning">
              {alerts.map(({ at, message }) => (
                <p key={at + message} className="flex gap-2">
                  <TriangleAlert aria-hidden className="mt-0.5 size-4 shrink-0" />
                  <span className="wrap-anywhere min-w-0 select-text">{message}</span>
                </p>
              ))}
            </section>
          )}
          {mounts.length > 0 && (
            <Section
              title="Active virtual drives"
              actions={<StatusBadge variant="success">{mounts.length} mounted</StatusBadge>}
            >
              <ul className="grid gap-2">
                {mounts.map((mount) => (
                  <MountCard
                    key={mount.mountPath}
                    mount={mount}
                    actions={actions}
                    isUnmounting={unmounting === mount.mountPath}
                    onUnmount={(force) => void unmount(mount.mountPath, force)}
                  />
                ))}
              </ul>
            </Section>
          )}
          {caches.length > 0 && (
            <Section title="Retained cached data">
              <div className="grid gap-2">
                {caches.map((cache) => (
                  <CacheCard key={cache.cacheId} cache={cache} actions={actions} />
                ))}
              </div>
            </Section>
          )}
          <OfflinePins
            status={status}
            actions={actions}
            isReady={Boolean(prerequisites?.rclonePath) && hasPasswords(form)}
            onPin={() => void actions.pin(form)}
          />
          <Section title={mounts.length > 0 ? 'Add another mount' : 'Mount this folder'}>
            <NewDriveForm
              name={`${bucketName}/${currentPath}`}
              form={form}
              isReady={prerequisites?.ready === true}
              isBusy={isBusy}
              onChange={setForm}
              onFailure={actions.refuse}
              onMount={() => void actions.mount(form, forget)}
            />
          </Section>
          <p className="text-muted text-xs">
            Multiple independent mounts are supported. rclone gets short-lived keys from Corvane over a
            private connection on this computer and asks again before they expire, so SSO and assumed-role
            sessions keep working; keys are never put on a command line. Closing Corvane warns and unmounts
            all drives first. External processes with permission to inspect this process or its children can
            still access session credentials.
          </p>
        </DialogBody>
        {(isBusy || outcome) && (
          <FramedDialogFooter className="justify-start">
            {isBusy ? (
              <StatusBadge variant="info">
                {unmounting
                  ? 'Waiting for uploads to finish before unmounting…'
                  : 'Waiting for virtual-drive companion…'}
              </StatusBadge>
            ) : (
              outcome && (
                <InlineNotice variant={outcome.variant} className="flex-1">
                  {outcome.text}
                </InlineNotice>
              )
            )}
          </FramedDialogFooter>
        )}
      </FramedDialogContent>
    </Dialog>
  );
}

interface MissingProps {
  prerequisites: PrerequisiteStatus;
  /**
   * Matters only in the guided setup; the plain notice has no re-check button.
   */
  isChecking: boolean;
  onRecheck: () => void;
}

function Missing({ prerequisites, isChecking, onRecheck }: MissingProps) {
  const { requirement, missing, setup, fuseReady, installUrl, fuseInstallUrl } = prerequisites;
  // Two names become "rclone and macFUSE". An empty list joins to an empty string, which is falsy,
  // so the general wording takes its place.
  const names = missing.join(' and ') || 'required companion software';
  // With setup steps at hand the guide takes over, and the user can check again without leaving
  // the dialog.
  if (setup) {
    return (
      <div className="grid gap-4">
        <InlineNotice variant="warning" title={`Guided setup: ${requirement} required`}>
          Missing: {names}. Follow the steps, then press Re-check.
        </InlineNotice>
        <VirtualDriveSetupGuide setup={setup} checking={isChecking} onRecheck={onRecheck} />
      </div>
    );
  }
  // Without setup steps there are only links, and the text asks the user to reopen the dialog
  // instead. The driver link appears only while fuseReady is false, so someone who lacks just
  // rclone sees one button.
  return (
    <InlineNotice variant="warning" title={`${requirement} required`}>
      Missing: {names}. Install the missing component, complete any OS approval or reboot, then reopen this
      dialog.
      <span className="mt-2 flex gap-2 text-ink">
        <Button variant="outline" size="sm" onClick={() => openExternalLink(installUrl)}>
          rclone guide
        </Button>
        {!fuseReady && (
          <Button variant="outline" size="sm" onClick={() => openExternalLink(fuseInstallUrl)}>
            filesystem driver guide
          </Button>
        )}
      </span>
    </InlineNotice>
  );
}
