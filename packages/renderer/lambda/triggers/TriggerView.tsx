import { ArrowLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../ui/index.ts';

interface Props {
  title: ReactNode;
  /** Something runs that must end first. */
  isHeld?: boolean;
  onBack: () => void;
  /** Stands beside the title. */
  actions?: ReactNode;
  children: ReactNode;
}

/** What is done with one trigger, in the place of the list. It takes the focus from the button that led to it. */
export function TriggerView({ title, isHeld = false, onBack, actions, children }: Props) {
  return (
    <section ref={takeFocus} tabIndex={-1} className="grid gap-4 outline-none">
      <header className="flex flex-wrap items-center gap-3">
        <Button variant="outline" size="sm" disabled={isHeld} onClick={onBack}>
          <ArrowLeft aria-hidden />
          Back
        </Button>
        <h3 className="wrap-anywhere min-w-0 flex-1 font-medium text-base">{title}</h3>
        {actions}
      </header>
      {children}
    </section>
  );
}

const takeFocus = (view: HTMLElement | null) => view?.focus();
