import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { X } from 'lucide-react';
import { type KeyboardEvent, useRef } from 'react';
import { flushSync } from 'react-dom';
import { IconButton, Input } from '../../ui/index.ts';

interface Props {
  rows: readonly Tag[];
  onChange: (rows: Tag[]) => void;
  /** The last row was removed: the focus goes where the next one is added. */
  onEmptied: () => void;
  /** The tags cannot be changed now. */
  isFixed: boolean;
}

/** The fields for tags, one line for each. Put them into a form: Enter submits it. A new row gets the focus. */
export function TagRows({ rows, onChange, onEmptied, isFixed }: Props) {
  const list = useRef<HTMLUListElement>(null);
  const change = (index: number, changes: Partial<Tag>) =>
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
          className="flex gap-1.5"
        >
          <Input
            aria-label={`Tag ${index + 1} key`}
            placeholder="Key"
            value={key}
            onChange={(event) => change(index, { key: event.target.value })}
            onKeyDown={value ? undefined : goToValue}
            readOnly={isFixed}
            spellCheck={false}
            autoComplete="off"
            // The user has just asked for this row.
            autoFocus={!key && !value}
          />
          <Input
            aria-label={`Tag ${index + 1} value`}
            placeholder="Value"
            value={value}
            onChange={(event) => change(index, { value: event.target.value })}
            readOnly={isFixed}
            spellCheck={false}
            autoComplete="off"
          />
          <IconButton
            label={`Remove tag ${index + 1}`}
            className="text-muted"
            disabled={isFixed}
            onClick={() => remove(index)}
          >
            <X aria-hidden />
          </IconButton>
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
