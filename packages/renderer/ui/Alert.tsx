import type { ComponentProps } from 'react';
import { InlineNotice, type InlineNoticeProps } from './InlineNotice.tsx';
import { mergeClassNames } from './mergeClassNames.ts';

const outcomes = {
  default: 'neutral',
  destructive: 'danger',
  danger: 'danger',
  warning: 'warning',
  success: 'success',
  info: 'info',
} as const;

interface AlertProps extends Omit<InlineNoticeProps, 'variant'> {
  variant?: keyof typeof outcomes;
}

/** A notice that is read out at once, whatever it tells. */
export function Alert({ variant = 'default', ...rest }: AlertProps) {
  return (
    <InlineNotice
      role="alert"
      data-slot="alert"
      data-variant={variant}
      variant={outcomes[variant]}
      {...rest}
    />
  );
}

/** The first line, in place of the `title` property. */
export function AlertTitle({ className, ...rest }: ComponentProps<'div'>) {
  return <div data-slot="alert-title" className={mergeClassNames('font-medium', className)} {...rest} />;
}

/** The text. */
export function AlertDescription(props: ComponentProps<'div'>) {
  return <div data-slot="alert-description" {...props} />;
}
