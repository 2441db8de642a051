/*
 * Takes a password and turns it into an open vault, by opening the one in the folder or by making
 * one, as `isNew` says. Submitting the form and confirming the acknowledgement lead to the same
 * single-flight `run`, which sends the request and passes the result to `onOpen`. A failure stays
 * in the form as a message at the password field.
 */
import type { OpenVault, VaultPlace } from '@corvane/bridge/vault/requests.ts';
import { type FormEvent, useState } from 'react';
import { messageOf } from '../answers/messageOf.ts';
import { useChange, useSingleFlight } from '../requests/index.ts';
import { Acknowledgement, Button, InlineNotice, TextField } from '../ui/index.ts';
import { useReadOnlyRefusal } from '../workbench/index.ts';

interface Props {
  place: VaultPlace;
  /** There is no vault yet, and the password is chosen now. */
  isNew: boolean;
  onOpen: (vault: OpenVault) => void;
}

/**
 * Holds for new vaults only, counted as `length` counts, in UTF-16 units; opening an existing
 * vault asks for no minimum beyond one character.
 */
const shortest = 8;

/** Opens a vault with its password, or makes one. */
export function PasswordForm({ place, isNew, onOpen }: Props) {
  const [password, setPassword] = useState('');
  const [repeated, setRepeated] = useState('');
  const [isUnderstood, setUnderstood] = useState(false);
  const [fault, setFault] = useState('');
  const refusal = useReadOnlyRefusal();
  const open = useChange({
    request: () =>
      isNew ? api.zavuVaultInitialize({ ...place, password }) : api.zavuVaultOpen({ ...place, password }),
    reason: 'The vault could not be opened',
  });
  const { run, isPending } = useSingleFlight(async () => {
    // Takes away the message of the last attempt, so that an old refusal does not stand beside a
    // request that is still running.
    setFault('');
    try {
      // `onOpen` is reached only when the request has succeeded; a rejection goes to the catch and
      // leaves the typed password in place for another try.
      onOpen(await open());
    } catch (error) {
      setFault(messageOf(error, ''));
    }
  });
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew, losing the
    // state.
    event.preventDefault();
    void run();
  };
  // A new vault needs all four conditions: with `abcdefgh` typed twice the length test passes at 8
  // >= 8, yet the button stays disabled until the box is ticked, and for as long as a read-only
  // refusal stands. Opening does not look at the refusal.
  const isReady = isNew
    ? password.length >= shortest && repeated === password && isUnderstood && !refusal
    : password !== '';
  return (
    <form className="mx-auto grid max-w-96 gap-4 pt-6" onSubmit={submit}>
      {isNew && (
        <p>
          There is no vault in this folder yet. Choose a long password that you use nowhere else: four or five
          random words are easy to remember and hard to guess.
        </p>
      )}
      <TextField
        autoFocus
        label="Password"
        type="password"
        value={password}
        onChange={setPassword}
        fault={fault || undefined}
        hint={isNew ? `${shortest} characters or more` : undefined}
      />
      {isNew && (
        <>
          <TextField
            label="Password, once more"
            type="password"
            value={repeated}
            onChange={setRepeated}
            fault={repeated && repeated !== password ? 'It is not the same.' : undefined}
          />
          <Acknowledgement
            label="The password cannot be reset"
            checked={isUnderstood}
            onChange={setUnderstood}
            onConfirm={() => isReady && void run()}
          >
            Nobody can open the vault when the password is lost, not even Corvane.
          </Acknowledgement>
          {refusal && (
            <InlineNotice variant="warning" title={refusal.title}>
              {refusal.message}
            </InlineNotice>
          )}
        </>
      )}
      <Button type="submit" loading={isPending} disabled={!isReady}>
        {isNew ? 'Make the vault' : 'Open the vault'}
      </Button>
    </form>
  );
}
