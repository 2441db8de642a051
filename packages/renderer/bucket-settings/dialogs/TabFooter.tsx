import { createContext, type ReactNode, useContext } from 'react';
import { createPortal } from 'react-dom';
import { mergeClassNames } from '../../ui/index.ts';

/** Where the dialog has the buttons of the tab that is shown; `undefined` outside of a dialog. */
export const FooterPlace = createContext<HTMLElement | null | undefined>(undefined);

interface Props {
  /** Why the last change was not made, if it was not: a notice. */
  problem?: ReactNode;
  children: ReactNode;
}

/** The buttons of a tab, at the end of its dialog while the tab scrolls. What removes the setting stands first. */
export function TabFooter({ problem, children }: Props) {
  const place = useContext(FooterPlace);
  const footer = (
    <footer
      data-slot="framed-dialog-footer"
      className={mergeClassNames('grid gap-3 border-line border-t py-3', place !== undefined && 'px-5')}
    >
      {problem}
      <div className="flex items-center gap-2">{children}</div>
    </footer>
  );
  return place === undefined ? footer : place && createPortal(footer, place);
}
