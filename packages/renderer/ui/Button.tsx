import { cva, type VariantProps } from 'class-variance-authority';
import { Slot } from 'radix-ui';
import type { ComponentProps, MouseEvent } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';
import { Spinner } from './Spinner.tsx';

/** The look of a button, also for links and triggers that should look like one. */
export const buttonVariants = cva(
  [
    'inline-flex shrink-0 items-center justify-center gap-1.5 whitespace-nowrap rounded-md font-medium text-sm',
    'transition-[color,background-color,border-color,box-shadow,scale] motion-safe:active:not-disabled:scale-98',
    'disabled:cursor-not-allowed disabled:opacity-40 aria-disabled:cursor-not-allowed aria-disabled:opacity-40',
    'aria-busy:cursor-wait aria-busy:opacity-100 aria-invalid:outline-2 aria-invalid:outline-danger',
    '[&_svg]:shrink-0 [&_svg:not([class*=size-])]:size-4',
    // The spinner stands in the place of the button's own icon.
    'aria-busy:[&>svg+svg]:hidden',
  ],
  {
    variants: {
      variant: {
        default: 'bg-accent text-on-accent hover:not-disabled:bg-accent-hover',
        destructive:
          'bg-destructive text-on-destructive shadow-destructive outline-danger hover:not-disabled:bg-destructive-hover',
        outline:
          'border border-line-strong bg-surface shadow-sheet hover:not-disabled:border-muted hover:not-disabled:bg-hover',
        secondary: 'bg-hover hover:not-disabled:bg-selected',
        ghost: 'hover:not-disabled:bg-hover data-[state=open]:bg-hover',
        link: 'h-auto rounded-none p-0 text-accent underline underline-offset-2 hover:text-accent-hover',
      },
      size: { default: 'h-control px-3', sm: '', lg: 'h-comfortable px-4', icon: 'size-control' },
    },
    compoundVariants: [
      {
        size: 'sm',
        variant: ['default', 'destructive', 'outline', 'secondary', 'ghost'],
        className: 'h-compact px-2.5 text-xs [&_svg:not([class*=size-])]:size-3.5',
      },
      { size: ['default', 'lg'], variant: 'link', className: 'h-auto px-0' },
    ],
    defaultVariants: { variant: 'default', size: 'default' },
  },
);

export interface ButtonProps extends ComponentProps<'button'>, VariantProps<typeof buttonVariants> {
  /** Gives the look to the one child element in place of a button. */
  asChild?: boolean;
  /** The button's work runs: it shows so and cannot be pressed again. */
  loading?: boolean;
  /** Takes the label's place meanwhile. */
  loadingText?: string;
}

/** A button. */
export function Button({
  variant,
  size,
  asChild = false,
  loading = false,
  loadingText,
  disabled,
  className,
  children,
  ...rest
}: ButtonProps) {
  const Element = asChild ? Slot.Root : 'button';
  const isOff = disabled || loading;
  return (
    <Element
      {...(!asChild && { type: 'button' })}
      {...(asChild && isOff && { 'aria-disabled': true, onClickCapture: ignore })}
      data-slot="button"
      data-variant={variant ?? 'default'}
      data-loading={loading || undefined}
      aria-busy={loading || undefined}
      disabled={isOff}
      className={mergeClassNames(buttonVariants({ variant, size }), className)}
      {...rest}
      // A menu opens as soon as its button is pressed, and the browser tells of that even when it is disabled.
      {...(isOff && { onPointerDown: undefined })}
    >
      {asChild ? (
        children
      ) : (
        <>
          {loading && <Spinner />}
          {loading && loadingText ? loadingText : children}
        </>
      )}
    </Element>
  );
}

/** A link has no disabled state of its own. */
function ignore(event: MouseEvent): void {
  event.preventDefault();
  event.stopPropagation();
}
