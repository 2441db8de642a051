import type { ReactNode } from 'react';

/** What a comparison shows. It takes what the dialog has left. */
export function ResultArea({ children }: { children: ReactNode }) {
  return <div className="flex min-h-60 flex-1 flex-col">{children}</div>;
}
