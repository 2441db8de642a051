import { ChevronRight } from 'lucide-react';
import { Collapsible as Primitive } from 'radix-ui';
import { type ComponentProps, type ReactNode, useRef } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';

interface CollapsibleSectionProps extends Omit<ComponentProps<typeof Primitive.Root>, 'title' | 'asChild'> {
  title: ReactNode;
  /** What is in it, under the title. */
  description?: ReactNode;
  icon?: ReactNode;
  /** A word or number after the title. */
  badge?: ReactNode;
}

/** A part that is folded away under its title until the user wants to see it. */
export function CollapsibleSection({
  title,
  description,
  icon,
  badge,
  className,
  children,
  onOpenChange,
  ...rest
}: CollapsibleSectionProps) {
  const section = useRef<HTMLDivElement>(null);
  return (
    <Primitive.Root
      ref={section}
      data-slot="collapsible-section"
      className={mergeClassNames('scroll-my-3', className)}
      onOpenChange={(isOpen) => {
        onOpenChange?.(isOpen);
        // What was asked for may lie below the end of a dialog.
        if (isOpen) requestAnimationFrame(() => section.current?.scrollIntoView({ block: 'nearest' }));
      }}
      {...rest}
    >
      <Primitive.Trigger
        className={mergeClassNames(
          'group -mx-1 -my-0.5 flex w-[calc(100%+0.5rem)] items-start gap-1.5 rounded-sm py-0.5 pr-1 text-left',
          // In the colours of what it lies on, such as a notice.
          'hover:not-disabled:bg-ink/8 disabled:opacity-40 [&>svg]:opacity-70',
          '[&>svg]:mt-0.5 [&>svg]:size-4 [&>svg]:shrink-0',
        )}
      >
        <ChevronRight aria-hidden className="-mr-0.5 transition-transform group-aria-expanded:rotate-90" />
        {icon}
        <span className="min-w-0 flex-1">
          <span className="flex min-h-5 items-center gap-1.5 font-medium">
            {title}
            {badge}
          </span>
          {description && <span className="block text-muted text-xs">{description}</span>}
        </span>
      </Primitive.Trigger>
      <Primitive.Content className="pt-2">{children}</Primitive.Content>
    </Primitive.Root>
  );
}
