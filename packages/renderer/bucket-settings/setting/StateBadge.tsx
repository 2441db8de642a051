import type { ReactNode } from 'react';
import { Badge } from '../../ui/index.ts';

interface Props {
  isOn: boolean;
  /** Says it in other words than "Enabled" and "Disabled". */
  children?: ReactNode;
}

/** Whether a setting, or a part of one, is on. */
export function StateBadge({ isOn, children = isOn ? 'Enabled' : 'Disabled' }: Props) {
  return <Badge variant={isOn ? 'success' : 'outline'}>{children}</Badge>;
}
