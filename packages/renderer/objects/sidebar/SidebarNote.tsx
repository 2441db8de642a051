/*
 * Shows an icon with a short text in place of a list. Open, it is a section with an optional
 * title, text and action; collapsed, the icon and its tooltip are all that remains.
 */
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { WithTooltip } from './WithTooltip.tsx';

interface Props {
  isSidebarOpen: boolean;
  icon: LucideIcon;
  title?: string;
  /** All that the collapsed sidebar says; the title unless given. */
  tooltip?: string;
  /**
   * Applied to the open shape only; the collapsed one has the role `img`, so it does not announce
   * itself as an alert.
   */
  role?: 'alert';
  /** A button that leads on. */
  action?: ReactNode;
  children?: ReactNode;
}

/** What the sidebar says where it lists nothing. */
export function SidebarNote({
  isSidebarOpen,
  icon: Icon,
  title,
  tooltip = title,
  role,
  action,
  children,
}: Props) {
  // The children and the action are dropped here, so what matters must also be in the tooltip or
  // the title.
  if (!isSidebarOpen)
    return (
      <WithTooltip text={tooltip} side="right">
        <div role="img" aria-label={tooltip} className="mx-auto grid size-9 place-items-center text-muted">
          <Icon aria-hidden className="size-4" />
        </div>
      </WithTooltip>
    );
  return (
    <section role={role} className="flex flex-col items-center px-4 py-6 text-center">
      <Icon aria-hidden className="mb-2 size-6 text-muted" />
      {title && <h3 className="font-medium">{title}</h3>}
      {children && <p className="wrap-anywhere mt-1 select-text text-balance text-muted">{children}</p>}
      {action && <div className="mt-3">{action}</div>}
    </section>
  );
}
