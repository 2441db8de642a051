import type { ReactNode } from 'react';

/** Says what a part is for, or why there is nothing in it. */
export function ContextNote({ children }: { children: ReactNode }) {
  return <p className="text-muted text-xs">{children}</p>;
}
