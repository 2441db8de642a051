/*
 * Lets the user test a connection to a file server, look at the listing it returns, and mount it
 * as a drive. The form, the mount folder and the write choice are local state, while useServers
 * holds the results, the active mounts and the request that is running. Testing and mounting both
 * turn the form into a request with toServerRequest and share the canStart condition. Each row of
 * the active mounts can unmount its drive, with a second, forced step when uploads are still
 * waiting.
 */
import { protocolNames } from '@corvane/bridge/mounted-drive/servers.ts';
import { Server } from 'lucide-react';
import { useEffect, useState } from 'react';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  ExactName,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  InlineNotice,
  Section,
  StatusBadge,
} from '../../ui/index.ts';
import { ChoiceWithText } from '../ChoiceWithText.tsx';
import { MountFolderField } from '../MountFolderField.tsx';
import { ServerFields } from './ServerFields.tsx';
import { emptyServerForm, isServerFormReady, type ServerForm, toServerRequest } from './serverForm.ts';
import { useServers } from './useServers.ts';

/** Looks at an SFTP, WebDAV or FTPS server, and mounts it. Nothing of it is stored. */
export function ExternalProtocolDialog(props: { open: boolean; onOpenChange: (open: boolean) => void }) {
  const { open, onOpenChange } = props;
  // The state outlives closing, because ExternalProtocolHost keeps this component rendered and
  // only changes open. Host, user and folder are therefore still there the next time.
  const [form, setForm] = useState<ServerForm>(emptyServerForm);
  const [mountPath, setMountPath] = useState('');
  const [allowWrites, setAllowWrites] = useState(false);
  const servers = useServers(open);
  // busy is undefined when idle and otherwise tells which request runs, so the matching button can
  // show its spinner. entries has a default because there is no listing before a test.
  const { busy, error, message, entries = [], mounts, unsent, isReady } = servers;
  // isReady has three states. Undefined, while it isn't known yet, blocks the buttons without a
  // warning; only false shows the notice that rclone is required.
  const canStart = !busy && isReady === true && isServerFormReady(form);
  // Clears just the password once the dialog is closed. The updater form reads the latest state,
  // so the effect depends on open alone and doesn't run at each keystroke.
  useEffect(() => {
    if (!open) setForm((before) => ({ ...before, password: '' }));
  }, [open]);
  // Takes only the changed fields and merges them, so a single call can set protocol and port
  // together.
  const change = (changes: Partial<ServerForm>) => {
    // Another protocol means another server, so what useServers holds from before is given up.
    // Editing the host or the password doesn't do this.
    if (changes.protocol) servers.forget();
    setForm({ ...form, ...changes });
  };

  // Closing is refused while a request runs: next false with busy "mount" calls nothing. Mounting
  // needs a folder on top of canStart, passes the write choice negated, and hands over a callback
  // that empties the folder field. An unmount is forced only when servers.waiting equals that
  // row's path, which is also when its button reads "Unmount now"; other rows still ask without
  // force. In the footer an error takes precedence over a message.
  return (
    <Dialog open={open} onOpenChange={(next) => (next || !busy) && onOpenChange(next)}>
      <FramedDialogContent className="max-w-2xl">
        <FramedDialogHeader>
          <DialogTitle>
            <Server aria-hidden className="mr-2 inline size-4 align-[-0.15em] text-muted" />
            SFTP, WebDAV, and FTPS
          </DialogTitle>
          <DialogDescription>
            Test a remote protocol and optionally mount it through your locally installed rclone/FUSE
            companion.
          </DialogDescription>
        </FramedDialogHeader>
        <DialogBody className="grid content-start gap-5">
          <p className="text-muted text-xs">
            Passwords are sent to rclone over stdin for obfuscation and then only through a minimized
            child-process environment. They are not saved, logged, or placed in command-line arguments.
          </p>
          {isReady === false && (
            <StatusBadge variant="warning">
              rclone is required to test or mount external protocols.
            </StatusBadge>
          )}
          {unsent.map(({ label, remotePath, protocol, count }) => (
            <InlineNotice key={`${protocol} ${label} ${remotePath}`} variant="warning">
              {count} {count === 1 ? 'file has' : 'files have'} not reached {label}/{remotePath} (
              {protocolNames[protocol]}) yet. Mount it again with writes allowed to send{' '}
              {count === 1 ? 'it' : 'them'}.
            </InlineNotice>
          ))}
          <form
            className="grid gap-3"
            noValidate
            onSubmit={(event) => {
              // Without this the browser would submit the form itself and reload the page.
              event.preventDefault();
              // Repeats the button's condition, so a submit that arrives some other way while a
              // request runs or the form is incomplete does nothing.
              if (canStart) void servers.test(toServerRequest(form));
            }}
          >
            <ServerFields form={form} onChange={change} />
            <Button
              type="submit"
              variant="outline"
              className="justify-self-end"
              disabled={!canStart}
              loading={busy === 'test'}
            >
              Test connection
            </Button>
          </form>
          {entries.length > 0 && (
            <section aria-label="External protocol connection preview">
              <Section title="Remote preview" count={entries.length}>
                <ul className="max-h-48 overflow-auto rounded-md border border-line">
                  {entries.map(({ path, name, isDir, size }) => (
                    <li key={path} className="flex gap-3 border-line px-3 py-1 not-first:border-t">
                      <span className="wrap-anywhere min-w-0 flex-1">
                        {isDir && '📁 '}
                        <ExactName name={name} />
                      </span>
                      <span className="text-muted">{isDir ? 'folder' : formatObjectSize(size ?? 0)}</span>
                    </li>
                  ))}
                </ul>
              </Section>
            </section>
          )}
          <Section title="Mount tested connection">
            <div className="grid gap-3">
              <MountFolderField
                name="External protocol mount directory"
                value={mountPath}
                onChange={setMountPath}
                onFailure={servers.fail}
              />
              <ChoiceWithText
                label="Allow writes and deletes"
                isChosen={allowWrites}
                onChange={setAllowWrites}
              >
                Remote-server semantics and charges apply. Read-only is the safe default.
              </ChoiceWithText>
              <Button
                className="justify-self-end"
                disabled={!canStart || mountPath === ''}
                loading={busy === 'mount'}
                loadingText="Mounting…"
                onClick={() =>
                  void servers.mount(toServerRequest(form), mountPath, !allowWrites, () => setMountPath(''))
                }
              >
                Mount remote
              </Button>
            </div>
          </Section>
          {mounts.length > 0 && (
            <section aria-label="Active external protocol mounts">
              <Section title="Active external mounts">
                <ul className="grid gap-2">
                  {mounts.map((mount) => (
                    <li
                      key={mount.mountPath}
                      className="flex items-start gap-3 rounded-md border border-line px-3 py-2.5"
                    >
                      <div className="min-w-0 flex-1">
                        <div className="font-medium">
                          {protocolNames[mount.protocol].toUpperCase()} · {mount.label}
                        </div>
                        <p className="wrap-anywhere select-text text-muted text-xs">
                          {mount.mountPath} · {mount.remotePath || 'root'}
                          {mount.pendingUploads > 0 && ` · ${mount.pendingUploads} still to be sent`}
                        </p>
                      </div>
                      <Button
                        variant="outline"
                        size="sm"
                        disabled={busy !== undefined}
                        onClick={() =>
                          void servers.unmount(mount.mountPath, servers.waiting === mount.mountPath)
                        }
                      >
                        {servers.waiting === mount.mountPath ? 'Unmount now' : 'Unmount'}
                      </Button>
                    </li>
                  ))}
                </ul>
              </Section>
            </section>
          )}
        </DialogBody>
        {(error || message) && (
          <FramedDialogFooter>
            <InlineNotice variant={error ? 'danger' : 'success'} className="flex-1">
              {error ?? message}
            </InlineNotice>
          </FramedDialogFooter>
        )}
      </FramedDialogContent>
    </Dialog>
  );
}
