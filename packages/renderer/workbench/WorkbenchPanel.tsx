import { type ReactNode, useId } from 'react';
import { useAskedPanel } from './askedPanel.ts';

interface Props {
  /** The catalogue's name for it, as in "table-buckets". */
  panel: string;
  title: string;
  description?: ReactNode;
  /** Buttons at the heading's end. */
  actions?: ReactNode;
  children: ReactNode;
}

/** A part of a workspace such as Build or Operate. The command palette leads to it. */
export function WorkbenchPanel({ panel, title, description, actions, children }: Props) {
  const id = useId();
  return (
    <section
      ref={useAskedPanel(panel)}
      tabIndex={-1}
      aria-labelledby={id}
      // Texts for screen readers in it would reach beyond the page if it were not `relative`.
      className="relative scroll-mt-7 rounded-lg border border-line p-4 focus-visible:outline-none"
    >
      <header className="flex items-start justify-between gap-4">
        <div className="min-w-0">
          <h2 id={id} className="font-semibold text-base">
            {title}
          </h2>
          {description && <p className="text-pretty text-muted">{description}</p>}
        </div>
        {actions && <div className="flex shrink-0 items-center gap-1">{actions}</div>}
      </header>
      <div className="mt-3 empty:hidden **:data-[slot=page-state]:min-h-0 **:data-[slot=page-state]:py-4">
        {children}
      </div>
    </section>
  );
}
