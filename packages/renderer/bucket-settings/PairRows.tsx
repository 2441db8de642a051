import type { Pair } from '@corvane/bridge/bucket-settings/pairs.ts';
import { X } from 'lucide-react';
import { type KeyboardEvent, useRef } from 'react';
import { flushSync } from 'react-dom';
import { FieldHint, IconButton, SuggestingInput } from '../ui/index.ts';

interface Props {
  /** What a row is, as in "Tag". */
  name: string;
  rows: readonly Pair[];
  /** What is wrong with the rows, each at its place. */
  faults?: readonly (string | undefined)[];
  onChange: (rows: Pair[]) => void;
  /** The last row was removed: the focus goes where the next one is added. */
  onEmptied: () => void;
  /** They cannot be changed now. */
  isFixed: boolean;
  /** What the fields offer while the user types. */
  suggestions?: PairSuggestions | undefined;
}

interface PairSuggestions {
  keys: readonly string[];
  valuesOf: (key: string) => readonly string[];
}

/** The fields for keys with a value. Put them into a form: Enter submits it. A new row gets the focus. */
export function PairRows({ name, rows, faults = [], onChange, onEmptied, isFixed, suggestions }: Props) {
  const list = useRef<HTMLUListElement>(null);
  const change = (index: number, changes: Partial<Pair>) =>
    onChange(rows.with(index, { ...rows[index]!, ...changes }));
  const remove = (index: number) => {
    flushSync(() => onChange(rows.toSpliced(index, 1)));
    const buttons = list.current?.querySelectorAll('button');
    const neighbour = buttons?.[Math.min(index, buttons.length - 1)];
    if (neighbour) neighbour.focus();
    else onEmptied();
  };
  return (
    <ul ref={list} className="flex flex-col gap-1.5">
      {rows.map(({ key, value }, index) => (
        <li
          // biome-ignore lint/suspicious/noArrayIndexKey: all that a row shows comes from its place
          key={index}
          className="flex flex-wrap gap-1.5 *:data-[slot=input]:flex-1"
        >
          <SuggestingInput
            aria-label={`${name} ${index + 1} key`}
            aria-invalid={faults[index] !== undefined}
            placeholder="Key"
            value={key}
            onValueChange={(key) => change(index, { key })}
            suggestions={suggestions?.keys}
            onKeyDown={value ? undefined : goToValue}
            readOnly={isFixed}
            spellCheck={false}
            autoComplete="off"
            // The user has just asked for this row.
            autoFocus={!key && !value}
          />
          <SuggestingInput
            aria-label={`${name} ${index + 1} value`}
            placeholder="Value"
            value={value}
            onValueChange={(value) => change(index, { value })}
            suggestions={suggestions?.valuesOf(key)}
            readOnly={isFixed}
            spellCheck={false}
            autoComplete="off"
          />
          <IconButton
            label={`Remove ${name.toLowerCase()} ${index + 1}`}
            className="text-muted"
            disabled={isFixed}
            onClick={() => remove(index)}
          >
            <X aria-hidden />
          </IconButton>
          {faults[index] && (
            <FieldHint variant="error" className="w-full">
              {faults[index]}
            </FieldHint>
          )}
        </li>
      ))}
    </ul>
  );
}

/** Enter in a key goes on to its value before it saves. */
function goToValue(event: KeyboardEvent<HTMLInputElement>): void {
  if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
  event.preventDefault();
  (event.currentTarget.nextElementSibling as HTMLElement).focus();
}
