import { Plus } from 'lucide-react';
import { type ComponentProps, type ReactNode, useRef } from 'react';
import { Button } from '../ui/index.ts';
import { PairRows } from './PairRows.tsx';

interface Props extends Omit<ComponentProps<typeof PairRows>, 'onEmptied'> {
  title: ReactNode;
  addLabel?: string;
  /** How many there can be. */
  most?: number;
  /** Shown without any rows. */
  nothing: ReactNode;
}

/** The fields for keys with a value under their heading, with a button to add one. */
export function PairFields({
  title,
  addLabel = 'Add',
  most = Number.POSITIVE_INFINITY,
  nothing,
  ...fields
}: Props) {
  const { rows, onChange, isFixed } = fields;
  const addButton = useRef<HTMLButtonElement>(null);
  return (
    <>
      <div className="flex items-center justify-between">
        <h3 className="font-medium">{title}</h3>
        <Button
          ref={addButton}
          variant="outline"
          size="sm"
          disabled={rows.length >= most || isFixed}
          onClick={() => onChange([...rows, { key: '', value: '' }])}
        >
          <Plus aria-hidden />
          {addLabel}
        </Button>
      </div>
      {rows.length ? <PairRows {...fields} onEmptied={() => addButton.current?.focus()} /> : nothing}
    </>
  );
}
