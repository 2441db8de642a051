import { ChevronRight } from 'lucide-react';
import { Collapsible } from 'radix-ui';
import type { ReactNode } from 'react';

interface DisclosureProps {
  title: string;
  /** Left to itself unless given. */
  open?: boolean;
  onOpenChange?: (open: boolean) => void;
  children: ReactNode;
}

/** A part that is folded away under its title until the user wants to see it. */
export function Disclosure({ title, children, ...rest }: DisclosureProps) {
  return (
    <Collapsible.Root {...rest}>
      <Collapsible.Trigger className="group -ml-1 flex items-center gap-1 rounded-sm pr-1 font-medium hover:bg-hover">
        <ChevronRight
          aria-hidden
          className="size-4 text-muted transition-transform group-data-[state=open]:rotate-90"
        />
        {title}
      </Collapsible.Trigger>
      <Collapsible.Content>{children}</Collapsible.Content>
    </Collapsible.Root>
  );
}
