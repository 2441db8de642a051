/*
 * Centres an icon, a title and, when given, a description and buttons. The icon is hidden from
 * screen readers, so the title has to carry the meaning by itself. Title and description can be
 * selected, and may break at any character, so that a long name without spaces does not widen the
 * pane.
 */
import type { ReactNode } from 'react';
import { mergeClassNames } from '../../ui/index.ts';

interface Props {
  icon: ReactNode;
  title: ReactNode;
  description?: ReactNode;
  /** The buttons that lead on. */
  children?: ReactNode;
  className?: string;
}

/** Stands where a folder's objects would be. */
export function EmptyState({ icon, title, description, children, className }: Props) {
  return (
    <div
      className={mergeClassNames(
        'flex animate-fade-in flex-col items-center justify-center px-6 py-16 text-center',
        className,
      )}
    >
      <div
        aria-hidden
        className="mb-4 grid size-14 place-items-center rounded-full bg-selected text-accent shadow-[0_0_0_8px_color-mix(in_srgb,var(--color-selected)_35%,transparent)] [&_svg]:size-6"
      >
        {icon}
      </div>
      <h2 className="wrap-anywhere select-text font-semibold text-base">{title}</h2>
      {description && (
        <p className="wrap-anywhere mt-1 max-w-104 select-text text-pretty text-muted">{description}</p>
      )}
      {children && <div className="mt-4 flex flex-wrap justify-center gap-2">{children}</div>}
    </div>
  );
}
