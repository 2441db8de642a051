import { Check, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { DropdownMenuItem, IconButton, mergeClassNames } from '../../ui/index.ts';
import type { AuthMethod } from '../stores/savedAccount.ts';
import { AuthMethodIcon } from './AuthMethodIcon.tsx';

interface AccountItemProps {
  method: AuthMethod;
  label: string;
  detail: string;
  /** What is read out before the label. */
  kind?: string;
  isChecked: boolean;
  onSelect: () => void;
  /** Asked for by the button that shows on the row, and by the Delete key. */
  deletion?: { label: string; title: string; ask: () => void };
  /** Stands at the row's end. */
  children?: ReactNode;
}

/** A row of a menu that stands for an identity. */
export function AccountItem({
  method,
  label,
  detail,
  kind = '',
  isChecked,
  onSelect,
  deletion,
  children,
}: AccountItemProps) {
  return (
    <DropdownMenuItem
      aria-label={`${kind} ${label}, ${detail}.${deletion ? ' Press Delete to remove.' : ''}`}
      aria-current={isChecked || undefined}
      textValue={label}
      onSelect={onSelect}
      onKeyDown={(event) => {
        if (deletion && (event.key === 'Delete' || event.key === 'Backspace')) deletion.ask();
      }}
      className="group"
    >
      <Check aria-hidden className={mergeClassNames('text-accent', !isChecked && 'invisible')} />
      <AuthMethodIcon method={method} />
      <span className="min-w-0 flex-1">
        <span className="block truncate">{label}</span>{' '}
        <span className="block truncate text-muted text-xs">{detail}</span>
      </span>
      {deletion && (
        <IconButton
          label={deletion.label}
          title={deletion.title}
          tabIndex={-1}
          className="size-6 opacity-0 group-data-[highlighted]:opacity-100 [&_svg]:size-3.5"
          // The row underneath would take these for its own.
          onPointerUp={(event) => event.stopPropagation()}
          onClick={(event) => {
            event.stopPropagation();
            deletion.ask();
          }}
        >
          <Trash2 aria-hidden />
        </IconButton>
      )}
      {children}
    </DropdownMenuItem>
  );
}
