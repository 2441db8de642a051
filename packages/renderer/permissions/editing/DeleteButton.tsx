import { useState } from 'react';
import { Button } from '../../ui/index.ts';

interface Props {
  disabled: boolean;
  isDeleting: boolean;
  onDelete: () => void;
}

/** Deletes a setting in a card, where it is confirmed in place. */
export function DeleteButton({ disabled, isDeleting, onDelete }: Props) {
  const [isAsking, setIsAsking] = useState(false);
  return (
    <>
      {/* One button for both, so that the focus stays and a second press does no harm. */}
      <Button
        variant="outline"
        disabled={disabled}
        loading={isDeleting}
        onClick={() => setIsAsking(!isAsking)}
      >
        {isAsking ? 'Cancel' : 'Delete'}
      </Button>
      {isAsking && (
        <Button
          variant="destructive"
          disabled={disabled || isDeleting}
          onClick={() => {
            setIsAsking(false);
            onDelete();
          }}
        >
          Confirm
        </Button>
      )}
    </>
  );
}
