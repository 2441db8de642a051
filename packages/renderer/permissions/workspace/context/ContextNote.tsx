import type { ReactNode } from 'react';

/** Stands where there is nothing yet, and says how that changes. */
export function ContextNote({ children }: { children: ReactNode }) {
  return (
    <p className="rounded-md border border-line-strong border-dashed p-2.5 text-muted text-xs">{children}</p>
  );
}
