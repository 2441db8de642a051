import { Plus, X } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { flushSync } from 'react-dom';
import { Button, IconButton } from '../../../ui/index.ts';
import { Sentence } from './FieldGroup.tsx';

interface Props<Row> {
  /** What a row is, as in "transition". */
  name: string;
  rows: readonly Row[];
  /** What a new one begins with. */
  added: Row;
  onChange: (rows: Row[]) => void;
  /** Draws the fields of a row. */
  children: (row: Row, index: number, change: (changes: Partial<Row>) => void) => ReactNode;
}

/** Sentences with fields that the user can add and remove. */
export function RowList<Row extends object>({ name, rows, added, onChange, children }: Props<Row>) {
  const list = useRef<HTMLDivElement>(null);
  const remove = (index: number) => {
    flushSync(() => onChange(rows.toSpliced(index, 1)));
    // The next row's, or the button that adds one.
    list.current!.querySelectorAll<HTMLElement>('[data-row-button]')[index]?.focus();
  };
  return (
    <div ref={list} className="grid justify-items-start gap-2">
      {rows.map((row, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: all that a row shows comes from its place
        <Sentence key={index}>
          {children(row, index, (changes) => onChange(rows.with(index, { ...row, ...changes })))}
          <IconButton
            data-row-button
            label={`Remove ${name} ${index + 1}`}
            className="text-muted"
            onClick={() => remove(index)}
          >
            <X aria-hidden />
          </IconButton>
        </Sentence>
      ))}
      <Button data-row-button variant="outline" size="sm" onClick={() => onChange([...rows, added])}>
        <Plus aria-hidden />
        Add
      </Button>
    </div>
  );
}
