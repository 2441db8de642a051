/*
 * Joins a delete button with the question that guards it. The button only opens the question; the
 * caller's run starts from there, after the name was typed. The caller brings the deletion and its
 * pending state, and this component only knows whether the question is open.
 */
import { useState } from 'react';
import { CardButton } from '../../bucket-settings/index.ts';
import { TypedName } from './TypedName.tsx';

interface Props {
  name: string;
  title: string;
  description: string;
  confirmLabel: string;
  isReadOnly: boolean;
  removing: { run: () => Promise<void>; isPending: boolean };
}

/** A card's button that deletes what it shows, once the user has typed its name. */
export function DeleteByName({ name, isReadOnly, removing, ...texts }: Props) {
  const [isAsking, setAsking] = useState(false);
  return (
    <>
      <CardButton
        label={`Delete ${name}`}
        disabled={isReadOnly || removing.isPending}
        onClick={() => setAsking(true)}
      />
      {isAsking && (
        <TypedName
          {...texts}
          word={name}
          isPending={removing.isPending}
          onClose={() => setAsking(false)}
          onConfirm={async () => {
            // Awaited, so the question stays until the deletion has settled, and stays open if run
            // rejects.
            await removing.run();
            setAsking(false);
          }}
        />
      )}
    </>
  );
}
