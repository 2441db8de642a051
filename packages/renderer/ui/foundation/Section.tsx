import type { ReactNode } from 'react';

/** One of the page's sheets, with what it shows above it. */
export function Section({
  title,
  description,
  children,
}: {
  title: string;
  description?: string;
  children: ReactNode;
}) {
  return (
    <section aria-label={title}>
      <header className="mb-3">
        <h2 className="font-semibold text-base">{title}</h2>
        {description && <p className="text-muted">{description}</p>}
      </header>
      <div className="rounded-lg border border-line bg-surface p-5 shadow-sheet">{children}</div>
    </section>
  );
}
