/*
 * Maps a tone to text colours, most of them shared with the other outcome labels, and lays them
 * over the outlined badge.
 */
import { Badge, type BadgeProps } from './Badge.tsx';
import { mergeClassNames } from './mergeClassNames.ts';
import { outcomeColours } from './outcomes.ts';

const tones = {
  neutral: 'text-muted',
  good: outcomeColours.success,
  warn: outcomeColours.warning,
  bad: outcomeColours.danger,
};

interface StatusPillProps extends Omit<BadgeProps, 'variant'> {
  tone?: keyof typeof tones;
}

/** A small outlined label that says how well something stands. */
export function StatusPill({ tone = 'neutral', className, ...rest }: StatusPillProps) {
  // The default covers only an undefined tone; `??` also gives a value outside the map the neutral
  // look.
  return (
    <Badge variant="outline" className={mergeClassNames(tones[tone] ?? tones.neutral, className)} {...rest} />
  );
}
