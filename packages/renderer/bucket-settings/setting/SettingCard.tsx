import type { ComponentProps, ReactNode } from 'react';
import { mergeClassNames } from '../../ui/index.ts';

interface Props extends Omit<ComponentProps<'li'>, 'title'> {
  /** Its name and state, in one line. */
  title: ReactNode;
  /** Small buttons at its end. */
  actions?: ReactNode;
}

/** One of several things that a setting consists of, such as a rule. It stands in a list. */
export function SettingCard({ title, actions, className, children, ...rest }: Props) {
  return (
    <li
      className={mergeClassNames('flex gap-2 rounded-md border border-line px-3 py-2.5', className)}
      {...rest}
    >
      <div className="wrap-anywhere grid min-w-0 flex-1 gap-1 select-text">
        <div className="flex flex-wrap items-center gap-2">{title}</div>
        {children}
      </div>
      {actions && <div className="flex shrink-0 items-start gap-1">{actions}</div>}
    </li>
  );
}
