import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { TabsTrigger, Tooltip, TooltipContent, TooltipTrigger } from '../../ui/index.ts';
import type { CapabilityName } from './capabilityGate.ts';
import { useProviderCapabilities } from './useProviderCapabilities.ts';

interface Props extends ComponentProps<typeof TabsTrigger> {
  /** What its panel is for; a tab without it can always be chosen. */
  capability?: CapabilityName | undefined;
  /** Stands before its label. */
  icon?: LucideIcon;
}

/** A tab that can be chosen only where the connection's provider has what it is for, and tells why not. */
export function CapabilityTabTrigger({ capability, icon: Icon, children, ...rest }: Props) {
  const content = (
    <>
      {Icon && <Icon aria-hidden />}
      {children}
    </>
  );
  const { gate } = useProviderCapabilities();
  const { state, reason } = capability ? gate(capability) : { state: 'available' };
  if (state === 'available') return <TabsTrigger {...rest}>{content}</TabsTrigger>;
  if (state === 'blocked') {
    const label = typeof children === 'string' ? children : rest.value;
    return (
      <Tooltip>
        <TooltipTrigger asChild>
          {/* A disabled button can neither be pointed at nor have the focus. */}
          <span
            role="tab"
            aria-disabled
            aria-label={`${label}: ${reason}`}
            aria-describedby={undefined}
            tabIndex={0}
            className="-outline-offset-2 flex flex-1 rounded-sm"
          >
            <TabsTrigger {...rest} aria-hidden disabled>
              {content}
            </TabsTrigger>
          </span>
        </TooltipTrigger>
        <TooltipContent>{reason}</TooltipContent>
      </Tooltip>
    );
  }
  return (
    <TabsTrigger title={reason} {...rest}>
      {content}
      {state === 'untested' && <span aria-hidden className="size-1.5 shrink-0 rounded-full bg-info" />}
      <span className="sr-only"> ({reason})</span>
    </TabsTrigger>
  );
}
