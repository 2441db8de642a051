import { StatusPill } from '../../../ui/index.ts';

const bad = /FAILED|UNSUCCESSFUL/;
const good = /^(ACTIVE|AVAILABLE|COMPLETE|INDEXED)$/;

/** Bedrock's word for how something stands, such as IN_PROGRESS, as people write it. */
export const statusText = (status: string) => status.toLowerCase().replaceAll('_', ' ');

interface Props {
  status: string | undefined;
  /** Takes its place where Bedrock's word sounds better than it is. */
  problem?: string | undefined;
}

/** How something of Bedrock stands. */
export function BedrockStatus({ status, problem }: Props) {
  if (problem) return <StatusPill tone="warn">{problem}</StatusPill>;
  if (!status) return null;
  return (
    <StatusPill tone={bad.test(status) ? 'bad' : good.test(status) ? 'good' : 'neutral'}>
      {statusText(status)}
    </StatusPill>
  );
}
