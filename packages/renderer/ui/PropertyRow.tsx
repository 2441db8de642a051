import type { ReactNode } from 'react';
import { CopyButton } from './CopyButton.tsx';
import { mergeClassNames } from './mergeClassNames.ts';

interface PropertyRowProps {
  label: string;
  /** A dash stands for none. */
  value: ReactNode;
  /** What the row's copy button copies. */
  copyable?: string | undefined;
  mono?: boolean;
  /** Puts the value under the label. */
  multiline?: boolean;
}

/** One labelled value of a details list. */
export function PropertyRow({ label, value, copyable, mono = false, multiline = false }: PropertyRowProps) {
  // In a narrow place, what is long enough to be copied has a line of its own.
  const wraps = !!copyable && !multiline;
  return (
    <div
      className={mergeClassNames(
        multiline ? 'grid gap-1 py-1.5' : 'grid grid-cols-[min(110px,43%)_1fr_auto] items-center gap-2',
        wraps && '@max-2xs:grid-cols-[1fr_auto] @max-2xs:gap-y-0',
      )}
    >
      {/* Stands beside the first line of a long value. */}
      <div
        className={mergeClassNames(
          'text-muted text-xs',
          !multiline && 'self-start py-1.5',
          wraps && '@max-2xs:col-span-2 @max-2xs:pb-0',
        )}
      >
        {label}
      </div>
      <div
        className={mergeClassNames(
          'wrap-anywhere min-w-0 select-text',
          !multiline && 'py-1',
          mono && 'font-mono text-code',
        )}
      >
        {value || '—'}
      </div>
      {wraps && <CopyButton label={`Copy ${label}`} text={copyable} />}
    </div>
  );
}
