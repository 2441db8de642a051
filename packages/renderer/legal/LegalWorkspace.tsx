import type { WorkspaceProps } from '../window/index.ts';
import { LegalScreen } from './LegalScreen.tsx';

/** What was asked for last: who comes back without a wish finds it again. */
let last: WorkspaceProps['request'];

/** The legal texts as the window shows them. */
export function LegalWorkspace({ request }: WorkspaceProps) {
  if (request) last = request;
  return <LegalScreen initialDocId={last?.document} request={last?.nonce} />;
}
