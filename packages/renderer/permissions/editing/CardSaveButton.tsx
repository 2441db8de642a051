import { Save } from 'lucide-react';
import type { ComponentProps } from 'react';
import { Button } from '../../ui/index.ts';

/** Saves what a card edits, at its end. */
export function CardSaveButton({ children = 'Save', ...rest }: ComponentProps<typeof Button>) {
  return (
    <Button className="ml-auto" {...rest}>
      {!rest.loading && <Save aria-hidden />}
      {children}
    </Button>
  );
}
