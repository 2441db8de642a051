import type { ReactNode } from 'react';
import { mergeClassNames } from '../../ui/index.ts';
import { boxLook } from './boxLook.ts';

interface Props {
  title: ReactNode;
  /** Whether it is on, as a badge. */
  badge?: ReactNode;
  /** What changes it, as high as a button. */
  action: ReactNode;
  /** What it is now. */
  children?: ReactNode;
}

/** How a setting stands, and the way to change it. */
export function SettingStatus({ title, badge, action, children }: Props) {
  return (
    <div className={mergeClassNames('flex items-start gap-4', boxLook)}>
      <div className="wrap-anywhere grid min-w-0 flex-1 select-text gap-1">
        <div className="flex min-h-control flex-wrap items-center gap-2">
          <h3 className="font-medium">{title}</h3>
          {badge}
        </div>
        {children}
      </div>
      {action}
    </div>
  );
}
