import { Badge, type BadgeProps } from './Badge.tsx';
import { mergeClassNames } from './mergeClassNames.ts';

const tones = {
  neutral: 'text-muted',
  good: 'border-success-line bg-success-surface text-success',
  warn: 'border-warning-line bg-warning-surface text-warning',
  bad: 'border-danger-line bg-danger-surface text-danger',
};

export interface StatusPillProps extends Omit<BadgeProps, 'variant'> {
  tone?: keyof typeof tones;
}

/** A small outlined label that says how well something stands. */
export function StatusPill({ tone = 'neutral', className, ...rest }: StatusPillProps) {
  return (
    <Badge variant="outline" className={mergeClassNames(tones[tone] ?? tones.neutral, className)} {...rest} />
  );
}
