import { CircleCheck, CircleX, Info, type LucideIcon, TriangleAlert } from 'lucide-react';

/** How something went or stands, as notices and status labels tell it. */
export type Outcome = 'success' | 'warning' | 'danger' | 'info' | 'neutral';

export const outcomeIcons: Record<Outcome, LucideIcon> = {
  success: CircleCheck,
  warning: TriangleAlert,
  danger: CircleX,
  info: Info,
  neutral: Info,
};

/** Text, surface and border. */
export const outcomeColours: Record<Outcome, string> = {
  success: 'border-success-line bg-success-surface text-success',
  warning: 'border-warning-line bg-warning-surface text-warning',
  danger: 'border-danger-line bg-danger-surface text-danger',
  info: 'border-info-line bg-info-surface text-info',
  neutral: 'border-line-strong bg-canvas text-muted',
};
