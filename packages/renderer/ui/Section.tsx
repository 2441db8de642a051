import { ChevronRight } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { formatCount } from '../text/formatNumbers.ts';

interface SectionProps {
  title: string;
  /** How many there are, once that is known, or a word for why there are none. */
  count?: number | string | undefined;
  /** Small buttons at the heading's end. */
  actions?: ReactNode;
  /** With `onOpenChange`, the heading folds the section away and shows it again. */
  isOpen?: boolean;
  onOpenChange?: (isOpen: boolean) => void;
  children: ReactNode;
}

/** A part of a pane under its heading, such as an object's tags. What stands around it keeps it apart from others. */
export function Section({ title, count, actions, isOpen = true, onOpenChange, children }: SectionProps) {
  const id = useId();
  const heading = <SectionTitle title={title} count={count} />;
  return (
    <section aria-labelledby={`${id}title`}>
      <header className="flex min-h-compact items-center gap-1">
        <h3 id={`${id}title`} className="mr-auto min-w-0 font-medium text-sm">
          {onOpenChange ? (
            <button
              type="button"
              aria-expanded={isOpen}
              aria-controls={isOpen ? id : undefined}
              className="group -mx-1 flex h-compact items-center gap-1 rounded-sm px-1 hover:bg-hover"
              onClick={() => onOpenChange(!isOpen)}
            >
              {heading}
              <ChevronRight
                aria-hidden
                className="size-4 text-muted transition-transform group-aria-expanded:rotate-90"
              />
            </button>
          ) : (
            heading
          )}
        </h3>
        {actions}
      </header>
      {isOpen && (
        <div id={id} className="pt-1">
          {children}
        </div>
      )}
    </section>
  );
}

/** The text of a heading, with how many there are of what it names. */
export function SectionTitle({ title, count }: Pick<SectionProps, 'title' | 'count'>) {
  return (
    <>
      {title}
      {count !== undefined && (
        <span className="font-normal text-muted tabular-nums">
          {' '}
          ({typeof count === 'number' ? formatCount(count) : count})
        </span>
      )}
    </>
  );
}
