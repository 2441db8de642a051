import { Plus } from 'lucide-react';
import type { ReactNode, Ref } from 'react';
import { Button } from '../../ui/index.ts';

interface Props {
  ref?: Ref<HTMLButtonElement>;
  /** The form shows that the button opens and closes. */
  isOpen?: boolean;
  disabled?: boolean;
  onClick: () => void;
  /** As in "Add Rule". */
  children: ReactNode;
}

/** Adds one to a `SettingList`, beside its heading. */
export function AddButton({ isOpen, children, ...rest }: Props) {
  return (
    <Button variant="outline" size="sm" aria-expanded={isOpen} {...rest}>
      <Plus aria-hidden />
      {children}
    </Button>
  );
}
