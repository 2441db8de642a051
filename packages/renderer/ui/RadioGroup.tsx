import { RadioGroup as Primitive } from 'radix-ui';
import { type ComponentProps, type KeyboardEvent, type ReactNode, useId } from 'react';
import { Label } from './Label.tsx';
import { mergeClassNames } from './mergeClassNames.ts';

/** Choices of which one holds. */
export function RadioGroup({ className, ...rest }: ComponentProps<typeof Primitive.Root>) {
  return (
    <Primitive.Root
      data-slot="radio-group"
      className={mergeClassNames('grid gap-2.5', className)}
      {...rest}
    />
  );
}

/** The round button of one choice, for a label of the caller's. */
export function RadioGroupItem({ className, onKeyDown, ...rest }: ComponentProps<typeof Primitive.Item>) {
  return (
    <Primitive.Item
      data-slot="radio-group-item"
      className={mergeClassNames(
        'inline-flex size-4 shrink-0 items-center justify-center rounded-full border border-muted bg-surface',
        'transition-colors hover:border-ink aria-invalid:border-danger aria-invalid:outline-danger',
        'aria-checked:border-accent aria-checked:bg-accent disabled:cursor-not-allowed disabled:opacity-40',
        className,
      )}
      onKeyDown={(event) => {
        onKeyDown?.(event);
        pressDefaultButton(event);
      }}
      {...rest}
    >
      <Primitive.Indicator data-slot="radio-group-indicator" className="size-1.5 rounded-full bg-on-accent" />
    </Primitive.Item>
  );
}

/** Enter confirms the form, as in its other fields. One that is held down was pressed for what opened the form. */
function pressDefaultButton(event: KeyboardEvent<HTMLButtonElement>): void {
  const { form } = event.currentTarget;
  if (event.key !== 'Enter' || event.repeat || !form) return;
  const elements = [...form.elements] as HTMLElement[];
  elements.find((element) => element.matches('[type=submit]'))?.click();
}

interface RadioGroupOptionProps extends Omit<ComponentProps<typeof RadioGroupItem>, 'title'> {
  title: string;
  /** What it means, under the title. */
  description?: ReactNode;
  /** Why it cannot be chosen now. It is disabled then. */
  disabledReason?: ReactNode;
  /** Gives it a frame, for few choices that weigh much. */
  card?: boolean;
  icon?: ReactNode;
}

/** A choice with its title and what there is to say about it; a click anywhere on it chooses it. */
export function RadioGroupOption({
  title,
  description,
  disabledReason,
  disabled: isDisabled = false,
  card = false,
  icon,
  className,
  ...rest
}: RadioGroupOptionProps) {
  const id = useId();
  const disabled = isDisabled || !!disabledReason;
  return (
    <Label
      data-slot="radio-group-option"
      className={mergeClassNames(
        'items-start gap-2.5 font-normal [&>svg]:mt-0.5 [&>svg]:size-4 [&>svg]:shrink-0 [&>svg]:text-muted',
        card && 'rounded-md border border-line-strong p-3 transition-colors',
        card && 'has-enabled:hover:border-muted has-aria-checked:border-accent!',
        className,
      )}
    >
      {icon}
      <RadioGroupItem
        aria-labelledby={`${id}-title`}
        aria-describedby={`${id}-details`}
        disabled={disabled}
        className={mergeClassNames('mt-0.5', card && 'order-last')}
        {...rest}
      />
      <span className="wrap-anywhere min-w-0 flex-1">
        <span
          id={`${id}-title`}
          className={mergeClassNames(!!description && 'font-medium', disabled && 'text-muted')}
        >
          {title}
        </span>
        <span id={`${id}-details`} className="text-xs">
          {description && <span className="block text-muted">{description}</span>}
          {disabledReason && <span className="block">{disabledReason}</span>}
        </span>
      </span>
    </Label>
  );
}
