import type { ReactNode } from 'react';

/** What a comparison shows. It takes half the window's height, also while there is nothing, or what a low window has left. */
export function ResultArea({ children }: { children: ReactNode }) {
  return <div className="flex min-h-60 basis-[50dvh] flex-col">{children}</div>;
}
