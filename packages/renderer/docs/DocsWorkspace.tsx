import type { WorkspaceProps } from '../window/index.ts';
import { DocsScreen } from './DocsScreen.tsx';

/** What was asked for last: who comes back without a wish finds it again. */
let last: WorkspaceProps['request'];

/** The documentation as the window shows it. */
export function DocsWorkspace({ request }: WorkspaceProps) {
  if (request) last = request;
  return <DocsScreen initialPageId={last?.page} initialSection={last?.heading} request={last?.nonce} />;
}
