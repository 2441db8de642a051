import type { ReactNode } from 'react';

interface Props {
  /** Why the last change was not made, if it was not: a notice. */
  problem?: ReactNode;
  children: ReactNode;
}

/** The buttons of an editor, which stay in sight while its content scrolls. What removes the setting stands first. */
export function AccessFooter({ problem, children }: Props) {
  return (
    <footer className="-mx-1 -bottom-4 sticky z-10 grid gap-3 border-line border-t bg-floating px-1 py-3">
      {problem}
      <div className="flex items-center gap-2">{children}</div>
    </footer>
  );
}
