/*
 * Shows the vault of one folder in a dialog: closed at first, then open once a password has been
 * accepted. While no vault is held, the inner component probes the folder and offers the password
 * form. The opened vault comes back through `onOpen` into the dialog's state, which swaps the form
 * for the file list. The list hands changed vaults back through the same setter, so this state is
 * what decides which view is shown.
 */
import type { OpenVault } from '@corvane/bridge/vault/requests.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { LockKeyhole } from 'lucide-react';
import { useEffect, useState } from 'react';
import { ReadFailure } from '../bucket-settings/index.ts';
import { useRead } from '../requests/index.ts';
import { Button, DialogBody, PageState, WorkDialog } from '../ui/index.ts';
import type { ToolDialogProps } from '../window/index.ts';
import { PasswordForm } from './PasswordForm.tsx';
import { VaultFiles } from './VaultFiles.tsx';

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'currentPath'>;

/** Files in the shown folder that are encrypted on this computer. Mount it anew for each opening. */
export function EncryptedVaultDialog({ isOpen, onOpenChange, bucketName, currentPath: prefix }: Props) {
  const [vault, setVault] = useState<OpenVault>();
  const vaultId = vault?.vaultId;
  // The cleanup closes the vault whose id this run saw, both when the id changes and when the
  // dialog unmounts. It hangs on the id rather than on the vault object: adding a file makes a new
  // object with the same id, and closing at that point would end a session still in use.
  useEffect(() => () => void (vaultId && api.zavuVaultClose({ vaultId })), [vaultId]);
  const place = { bucketName, prefix };
  return (
    <WorkDialog
      open={isOpen}
      onOpenChange={onOpenChange}
      className="max-w-2xl"
      title={
        <>
          <LockKeyhole aria-hidden />
          Encrypted vault in {visibleName(prefix || bucketName)}
        </>
      }
      description="Files and their names are encrypted on this computer before they are sent. Nobody reads them without the password, not even the server."
    >
      {vault ? (
        <VaultFiles bucketName={bucketName} vault={vault} onChange={setVault} />
      ) : (
        <Closed place={place} onOpen={setVault} />
      )}
    </WorkDialog>
  );
}

interface ClosedProps {
  place: { bucketName: string; prefix: string };
  onOpen: (vault: OpenVault) => void;
}

/** Asks for the password, or lets the user choose one where there is no vault yet. */
function Closed({ place, onOpen }: ClosedProps) {
  const reading = useRead({
    key: ['vault', place],
    async request() {
      const reply = await api.zavuVaultOpen({ ...place, password: '' });
      const { code, error } = reply as { code?: string; error?: string };
      // These refusals answer the question asked here, whether a vault exists, so they are turned
      // into successes. Any other reply passes through unchanged.
      if (code === 'NoVault') return { success: true as const, isThere: false };
      if (code === 'KeyMissing') return { success: true as const, isThere: true, lack: error };
      return code === 'WrongPassword' ? { success: true as const, isThere: true } : reply;
    },
    reason: 'The folder could not be read',
    isGlobal: true,
    staleTime: 0,
    gcTime: 0,
  });
  if (reading.isPending)
    return <PageState variant="loading" title="Looking for a vault" className="flex-1" />;
  if (reading.isLoadingError)
    return (
      <DialogBody>
        <ReadFailure what="the folder" reading={reading} permission="s3:ListBucket" />
      </DialogBody>
    );
  // Tests for the key, not its value: `lack` is set for `KeyMissing` even when the reply carried
  // no error text.
  if ('lack' in reading.data)
    return (
      <PageState
        variant="error"
        title="The key file is missing"
        description={reading.data.lack}
        action={
          <Button loading={reading.isFetching} onClick={() => reading.refetch()}>
            Look again
          </Button>
        }
        className="flex-1"
      />
    );
  const isNew = 'isThere' in reading.data && !reading.data.isThere;
  return (
    <DialogBody>
      <PasswordForm place={place} isNew={isNew} onOpen={onOpen} />
    </DialogBody>
  );
}
