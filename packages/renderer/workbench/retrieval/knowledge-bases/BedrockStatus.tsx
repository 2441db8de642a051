import { StatusPill } from '../../../ui/index.ts';

const bad = /FAILED|UNSUCCESSFUL/;
const good = /^(ACTIVE|AVAILABLE|COMPLETE|INDEXED)$/;

/** Bedrock's word for how something stands, such as IN_PROGRESS, as people write it. */
export const statusText = (status: string) => status.toLowerCase().replaceAll('_', ' ');

/** How something of Bedrock stands. */
export function BedrockStatus({ status }: { status: string | undefined }) {
  if (!status) return null;
  return (
    <StatusPill tone={bad.test(status) ? 'bad' : good.test(status) ? 'good' : 'neutral'}>
      {statusText(status)}
    </StatusPill>
  );
}
