import type { ComponentProps, ReactNode } from 'react';
import { ReadValue } from '../../../bucket-settings/index.ts';
import { type CapabilityName, useCapabilityObstacle } from '../../../connections/index.ts';
import { PropertyRow } from '../../../ui/index.ts';

/** Holds short facts, side by side as far as there is room. */
export function ContextFacts({ children }: { children: ReactNode }) {
  return (
    <div className="grid grid-cols-[repeat(auto-fill,minmax(min(5.5rem,100%),1fr))] gap-x-3">{children}</div>
  );
}

interface FactProps<Data> extends Omit<ComponentProps<typeof ReadValue<Data>>, 'unread'> {
  label: string;
}

/** A fact that is read by itself: on its way, there, or "Unavailable" with the reason. */
export function ContextFact<Data>({ label, ...value }: FactProps<Data>) {
  return <PropertyRow multiline label={label} value={<ReadValue unread="Unavailable" {...value} />} />;
}

interface CapabilityFactProps<Place, Data> extends Omit<FactProps<Data>, 'reading'> {
  capability: CapabilityName;
  /** What the fact is about. */
  place: Place;
  /** Not called where the connection's provider lacks it: nothing asks for it there. */
  useReading: (place: Place) => FactProps<Data>['reading'];
}

/** A fact that not every provider has. */
export function CapabilityFact<Place, Data>(props: CapabilityFactProps<Place, Data>) {
  const obstacle = useCapabilityObstacle(props.capability);
  if (!obstacle) return <AvailableFact {...props} />;
  const unsupported = (
    <span title={obstacle} className="text-muted">
      Not supported
    </span>
  );
  return <PropertyRow multiline label={props.label} value={unsupported} />;
}

function AvailableFact<Place, Data>({ place, useReading, ...fact }: CapabilityFactProps<Place, Data>) {
  return <ContextFact {...fact} reading={useReading(place)} />;
}
