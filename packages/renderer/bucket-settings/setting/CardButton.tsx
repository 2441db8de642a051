import { Trash2 } from 'lucide-react';
import type { ComponentProps } from 'react';
import { IconButton } from '../../ui/index.ts';

/** A small button at the end of a `SettingCard`; unless it shows another icon, it deletes what the card is about. */
export function CardButton({
  children = <Trash2 aria-hidden />,
  ...rest
}: ComponentProps<typeof IconButton>) {
  return (
    <IconButton compact {...rest}>
      {children}
    </IconButton>
  );
}
