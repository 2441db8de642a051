import { useState } from 'react';
import { ConfirmDialog, TextField } from '../../ui/index.ts';

interface Props {
  title: string;
  description: string;
  /** What has to be typed. */
  word: string;
  confirmLabel: string;
  isPending: boolean;
  onClose: () => void;
  onConfirm: () => void;
}

/** Asks for a typed word before something that nobody should do by a slip. */
export function TypedName({ word, onClose, ...dialog }: Props) {
  const [typed, setTyped] = useState('');
  return (
    <ConfirmDialog open onOpenChange={onClose} confirmDisabled={typed !== word} {...dialog}>
      <TextField label={`Type “${word}” to go on`} value={typed} onChange={setTyped} />
    </ConfirmDialog>
  );
}
