import { Hammer } from 'lucide-react';
import { Button, PageState } from '../../ui/index.ts';
import type { WorkspaceProps } from '../../window/index.ts';

/** Makes the component of a workspace that this version does not have yet: it says so. */
export function unbuiltWorkspace(title: string) {
  return ({ onNavigate }: WorkspaceProps) => (
    <PageState
      variant="empty"
      icon={<Hammer />}
      title={`${title} is not here yet`}
      description="This workspace will come with a later version of Corvane."
      action={
        <Button variant="outline" onClick={() => onNavigate('browse')}>
          Back to Browse
        </Button>
      }
      className="h-full"
    />
  );
}
