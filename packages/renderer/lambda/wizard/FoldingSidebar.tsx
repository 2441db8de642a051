/*
 * Draws a side column that its owner opens and folds through isOpen and onOpenChange, as it holds
 * no state of its own.
 */
import { PanelRightClose, PanelRightOpen } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton, mergeClassNames } from '../../ui/index.ts';

interface Props {
  title: string;
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  /** Icon buttons beside the title. */
  actions: ReactNode;
  /** Stays as it is while it is folded away. */
  children: ReactNode;
}

/** What stands beside a dialog's content, folded to a strip on demand. Where there is little room it lies over the content. */
export function FoldingSidebar({ title, isOpen, onOpenChange, actions, children }: Props) {
  // Folded, the children are hidden but stay mounted, so their state and reads survive. The title
  // actions are taken out altogether. Below lg the outer strip keeps its w-12 while the open panel
  // is positioned absolutely over the content, so an ancestor has to be positioned, as the
  // dialog's relative row is. Tailwind's default lg is 64rem, the width that ExistingFunctions
  // asks about, and the two have to change together.
  return (
    <aside
      aria-label={title}
      className={mergeClassNames('w-12 shrink-0 border-line border-l', isOpen && 'lg:w-64')}
    >
      <div
        className={mergeClassNames(
          'grid h-full content-start gap-3 overflow-y-auto p-2',
          isOpen &&
            'border-line max-lg:absolute max-lg:inset-y-0 max-lg:right-0 max-lg:w-72 max-lg:border-l max-lg:bg-floating max-lg:shadow-dialog',
          isOpen && 'p-4',
        )}
      >
        <header className="flex items-center justify-center gap-1">
          {isOpen && (
            <>
              <h3 className="flex-1 font-medium text-sm">{title}</h3>
              {actions}
            </>
          )}
          <IconButton
            compact
            label={isOpen ? 'Collapse sidebar' : 'Expand sidebar'}
            title={isOpen ? undefined : title}
            aria-expanded={isOpen}
            onClick={() => onOpenChange(!isOpen)}
          >
            {isOpen ? <PanelRightClose aria-hidden /> : <PanelRightOpen aria-hidden />}
          </IconButton>
        </header>
        {!isOpen && (
          <span aria-hidden className="justify-self-center text-muted text-xs [writing-mode:vertical-rl]">
            {title}
          </span>
        )}
        <div hidden={!isOpen} className="grid gap-3">
          {children}
        </div>
      </div>
    </aside>
  );
}
