import { PropertyRow } from '../../ui/index.ts';

/** Names the properties of a section that are still to be built. */
export function AwaitedProperties({ names }: { names: readonly string[] }) {
  return (
    <PropertyRow
      label="Not here yet"
      value={<span className="block py-0.5 text-muted text-xs">{names.join(', ')}</span>}
    />
  );
}
