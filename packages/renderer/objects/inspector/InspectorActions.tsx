/*
 * Shows the row of buttons for the inspected object: a few fixed ones, and between them the tools
 * that ask for a place in the Inspector. Nearly all of them hand the subject to openTool. The
 * presign button instead starts the link that the parent holds and displays.
 */
import { Download, Eye, History, Timer, Trash2 } from 'lucide-react';
import { useCapabilityObstacle } from '../../connections/index.ts';
import { useDownloadProgress } from '../../transfers/index.ts';
import { Button, IconButton } from '../../ui/index.ts';
import { type OpenTool, type ToolSubject, useShownTools } from '../../window/index.ts';
import type { useQuickLink } from './useQuickLink.ts';

interface Props {
  /** The one object that is looked at. */
  subject: ToolSubject;
  openTool: OpenTool;
  /**
   * The parent calls the hook and passes its result down, because the finished link is shown
   * outside this row. A second call here would hold a separate link.
   */
  link: ReturnType<typeof useQuickLink>;
}

/** What is done most with an object. Where there is room, all of it stands in one line. */
export function InspectorActions({ subject, openTool, link }: Props) {
  const { bucketName } = subject;
  // The subject must hold an object, as an empty items list would throw here.
  const { key } = subject.items[0]!;
  // Asked for by bucket and key, so the Download button shows the progress of this object and not
  // of another download.
  const progress = useDownloadProgress({ bucketName, key });
  /** Why no links can be made. */
  const obstacle = useCapabilityObstacle('presignedUrls');
  // Filtering first is what makes the `!` in the sort true, and it yields a new array, so sorting
  // leaves the hook's own list as it was. A tool placed at 0 is kept, since only undefined is
  // dropped.
  const tools = useShownTools('object')
    .filter((tool) => tool.inspector !== undefined)
    .sort((one, other) => one.inspector! - other.inspector!);
  // aria-disabled does not by itself stop a click, so the presign handler looks at the obstacle
  // first: with a reason present, `??` stops there and no link is made.
  return (
    <div className="@container">
      <div className="flex @sm:flex-row flex-col gap-1.5">
        <div className="flex flex-1 gap-1.5 *:flex-1">
          <Button size="sm" onClick={() => openTool('object-preview', subject)}>
            <Eye />
            Preview
          </Button>
          <Button
            size="sm"
            variant="outline"
            loading={progress.isDownloading}
            loadingText={progress.text}
            onClick={() => openTool('object-download', subject)}
          >
            <Download />
            Download
          </Button>
        </div>
        <div className="flex flex-1 rounded-md border border-line text-muted *:h-6.5 *:flex-1">
          <IconButton
            label="Presign 15m"
            title={obstacle ?? 'Presign 15m: copy a link that works for 15 minutes'}
            compact
            aria-disabled={obstacle !== undefined}
            loading={link.isPending}
            onClick={() => obstacle ?? link.make()}
          >
            <Timer />
          </IconButton>
          {tools.map(({ id, label, icon: Icon, refusal }) => {
            // A refused button keeps its place, so that the others keep theirs from one object to the next.
            const refused = refusal?.(subject);
            // A tool without a refusal check gives undefined, which leaves it enabled and titled
            // with its label. A refusal replaces the title with its reason.
            return (
              <IconButton
                key={id}
                label={label}
                title={refused?.title ?? label}
                compact
                aria-disabled={refused !== undefined}
                onClick={() => openTool(id, subject)}
              >
                <Icon />
              </IconButton>
            );
          })}
          <IconButton label="Versions" compact onClick={() => openTool('object-versions', subject)}>
            <History />
          </IconButton>
          <IconButton
            label="Delete"
            compact
            className="text-danger"
            onClick={() => openTool('object-delete', subject)}
          >
            <Trash2 />
          </IconButton>
        </div>
      </div>
    </div>
  );
}
