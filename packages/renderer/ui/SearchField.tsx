/*
 * Wraps an `Input` with an icon before the text and, at its other end, either a clear button or
 * the shortcut. `className` goes to the wrapper and the other props to the input, where they can
 * replace the defaults set before them. The text belongs to the caller: the clear button only
 * calls `onClear`, which has to empty the value.
 */
import { Search, X } from 'lucide-react';
import type { ComponentProps } from 'react';
import { IconButton } from './IconButton.tsx';
import { Input } from './Input.tsx';
import { KeyHint } from './KeyHint.tsx';
import { mergeClassNames } from './mergeClassNames.ts';
import { Spinner } from './Spinner.tsx';

interface SearchFieldProps extends ComponentProps<'input'> {
  label?: string;
  /** The search runs. */
  loading?: boolean;
  /** The keys that lead here, as in "⌘K". */
  shortcut?: string;
  /** Offers a button that empties the field. */
  onClear?: () => void;
  clearLabel?: string;
}

/** A field to search with. */
export function SearchField({
  label = 'Search',
  loading = false,
  shortcut,
  onClear,
  clearLabel = 'Clear search',
  className,
  ...rest
}: SearchFieldProps) {
  // Needs a controlled string value: without one, the button never shows, even when there is text
  // in the field. While it shows, it takes the shortcut's place.
  const clearable = onClear && typeof rest.value === 'string' && rest.value !== '';
  // Lies over the input, so it lets clicks through to it.
  const icon = 'pointer-events-none absolute left-2.5 size-4 text-muted';
  return (
    <div data-slot="search-field" className={mergeClassNames('relative flex w-full items-center', className)}>
      {loading ? <Spinner className={icon} /> : <Search aria-hidden className={icon} />}
      <Input
        type="search"
        aria-label={label}
        aria-busy={loading || undefined}
        className={mergeClassNames(
          'pl-8 [&::-webkit-search-cancel-button]:hidden',
          clearable ? 'pr-8' : shortcut && 'pr-14',
        )}
        {...rest}
      />
      {clearable ? (
        <IconButton
          label={clearLabel}
          className="absolute right-1 size-6 text-muted"
          onClick={({ currentTarget }) => {
            // The button goes with the text.
            currentTarget.parentElement?.querySelector('input')?.focus();
            // Called after the focus has moved: once the value is empty this button is unmounted,
            // and focus still on it would be lost.
            onClear();
          }}
        >
          <X aria-hidden />
        </IconButton>
      ) : (
        shortcut && (
          <KeyHint aria-hidden className="pointer-events-none absolute right-1.5">
            {shortcut}
          </KeyHint>
        )
      )}
    </div>
  );
}
