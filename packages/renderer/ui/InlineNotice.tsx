import type { ComponentProps, ReactNode } from 'react';
import { Button, type ButtonProps } from './Button.tsx';
import { mergeClassNames } from './mergeClassNames.ts';
import { type Outcome, outcomeColours, outcomeIcons } from './outcomes.ts';
import { visibleNode } from './visibleNode.ts';

export interface InlineNoticeProps extends Omit<ComponentProps<'div'>, 'title'> {
  variant?: Outcome;
  title?: ReactNode;
}

/** A message beside what it is about. A "danger" is read out at once. */
export function InlineNotice({ variant = 'info', title, className, children, ...rest }: InlineNoticeProps) {
  const Icon = outcomeIcons[variant];
  return (
    <div
      role={variant === 'danger' ? 'alert' : 'status'}
      data-variant={variant}
      className={mergeClassNames(
        'flex gap-2.5 rounded-md border px-3 py-2.5 text-sm',
        outcomeColours[variant],
        className,
      )}
      {...rest}
    >
      <Icon aria-hidden className="mt-0.5 size-4 shrink-0" />
      <div className="wrap-anywhere min-w-0 flex-1 select-text">
        {title && <div className="font-medium">{visibleNode(title)}</div>}
        {visibleNode(children)}
      </div>
    </div>
  );
}

/** What can be done about a notice: the last thing in it, below its text. */
export function NoticeButton(props: ButtonProps) {
  return <Button variant="outline" size="sm" className="mt-2 flex text-ink" {...props} />;
}
