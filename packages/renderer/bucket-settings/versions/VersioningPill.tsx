import { StatusPill } from '../../ui/index.ts';

const tones = { Enabled: 'good', Suspended: 'warn', Disabled: 'neutral' } as const;

/** Whether a bucket keeps the versions of its objects, in a word. */
export function VersioningPill({ status }: { status: keyof typeof tones }) {
  return <StatusPill tone={tones[status]}>{status}</StatusPill>;
}
