import type { ComponentProps, ReactNode } from 'react';
import { mergeClassNames } from '../../ui/index.ts';
import { boxLook } from './boxLook.ts';

interface Props extends ComponentProps<'li'> {
  /** What it is called, if it has a name. */
  name?: ReactNode;
  /** What follows its name, such as its state. */
  badges?: ReactNode;
  /** `CardButton`s at its end. */
  actions?: ReactNode;
}

/** One of several things that a setting consists of, such as a rule. It stands in a list. */
export function SettingCard({ name, badges, actions, className, children, ...rest }: Props) {
  return (
    <li className={mergeClassNames('flex gap-2', boxLook, className)} {...rest}>
      <div className="wrap-anywhere grid min-w-0 flex-1 select-text gap-1">
        <div className="flex flex-wrap items-center gap-2">
          {name && <span className="min-w-0 font-medium">{name}</span>}
          {badges}
        </div>
        {children}
      </div>
      {/* In line with the name. */}
      {actions && <div className="-my-1 -mr-1 flex shrink-0 items-center gap-1">{actions}</div>}
    </li>
  );
}
