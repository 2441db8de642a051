import { type ComponentProps, useRef } from 'react';
import { TextField } from '../../ui/index.ts';

interface Props extends ComponentProps<typeof TextField> {
  /** Nobody has typed what is in it. */
  isProposal: boolean;
}

/** A text field that may hold a proposal. Whoever enters it has that selected, and replaces it by typing. */
export function ProposalField({ isProposal, ...props }: Props) {
  const wasEntered = useRef(false);
  return (
    <TextField
      {...props}
      onFocus={({ currentTarget }) => isProposal && currentTarget.select()}
      onMouseDown={({ currentTarget }) => {
        wasEntered.current = document.activeElement === currentTarget;
      }}
      // The click that has entered it puts the cursor somewhere into the text.
      onClick={({ currentTarget }) => isProposal && !wasEntered.current && currentTarget.select()}
    />
  );
}
