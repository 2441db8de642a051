import type { ReactNode } from 'react';

/** The buttons of an editor, which stay in sight while its content scrolls. What removes the setting stands first. */
export function AccessFooter({ children }: { children: ReactNode }) {
  return (
    <footer className="-mx-1 -bottom-4 sticky z-10 flex items-center gap-2 border-line border-t bg-surface px-1 py-3">
      {children}
    </footer>
  );
}
