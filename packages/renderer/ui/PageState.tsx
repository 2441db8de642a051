/*
 * Draws a centred block with an icon, a heading and, where given, a description and buttons. The
 * variant decides the icon, the role it is announced with and the colours of the icon's frame.
 * Title and description pass through `visibleNode`, while `action` and a custom `icon` are
 * rendered as they come. The remaining props are spread last, so a caller's `role` replaces the
 * one worked out here, whereas `className` is merged.
 */
import { Inbox, LoaderCircle, LockKeyhole, type LucideIcon, TriangleAlert } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';
import { outcomeColours } from './outcomes.ts';
import { visibleNode } from './visibleNode.ts';

/**
 * Its keys are also the allowed variants. `satisfies` checks the values but keeps the literal
 * keys, which an annotation as `Record<string, LucideIcon>` would widen to `string`.
 */
const icons = {
  empty: Inbox,
  'filtered-empty': Inbox,
  loading: LoaderCircle,
  error: TriangleAlert,
  permission: LockKeyhole,
} satisfies Record<string, LucideIcon>;

export interface PageStateProps extends Omit<ComponentProps<'div'>, 'title'> {
  variant: keyof typeof icons;
  title: ReactNode;
  description?: ReactNode;
  /** The buttons that lead on. */
  action?: ReactNode;
  /** Takes the place of the variant's own. */
  icon?: ReactNode;
}

/** Fills an area that has nothing to show, and says why. */
export function PageState({ variant, title, description, action, icon, className, ...rest }: PageStateProps) {
  const Icon = icons[variant];
  return (
    <div
      data-slot="page-state"
      data-variant={variant}
      role={variant === 'error' ? 'alert' : 'status'}
      className={mergeClassNames(
        'flex min-h-48 animate-fade-in flex-col items-center justify-center-safe p-6 text-center',
        className,
      )}
      {...rest}
    >
      <div
        aria-hidden
        className={mergeClassNames(
          'mb-3 grid size-10 shrink-0 place-items-center rounded-lg border [&>svg]:size-5',
          variant === 'error' ? outcomeColours.danger : 'border-line bg-canvas text-muted',
        )}
      >
        {icon ?? <Icon className={mergeClassNames(variant === 'loading' && 'animate-spin')} />}
      </div>
      <h2 className="wrap-anywhere select-text font-semibold text-base">{visibleNode(title)}</h2>
      {description && (
        <p className="mt-1 max-w-96 select-text text-pretty text-muted text-sm">{visibleNode(description)}</p>
      )}
      {action && <div className="mt-4 flex flex-wrap justify-center gap-2">{action}</div>}
    </div>
  );
}
