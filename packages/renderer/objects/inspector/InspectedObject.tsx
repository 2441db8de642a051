import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Download, Eye, Trash2 } from 'lucide-react';
import { fileKindForKey, fileKindIcons } from '../../fileKind.ts';
import { formatDateTime } from '../../formatDateTime.ts';
import { formatObjectSize } from '../../formatObjectSize.ts';
import { Button, ExactName, IconButton, PropertyRow } from '../../ui/index.ts';
import { folderOf, type ObjectListItem, type OpenTool, useShownTools } from '../../window/index.ts';
import { objectArn, objectUri } from '../addresses/objectAddresses.ts';
import { useDownloadedKeys, useDownloadProgress } from '../download/useDownloadObject.ts';
import { SmallPicture } from './SmallPicture.tsx';

interface Props {
  bucketName: string;
  item: ObjectListItem;
  openTool: OpenTool;
}

/** What the listing knows of one object, and what can be done with it. */
export function InspectedObject({ bucketName, item, openTool }: Props) {
  const { key, size, lastModified, storageClass } = item;
  const folder = folderOf(key);
  const subject = { bucketName, currentPath: folder, items: [item] };
  const buttons = useShownTools('object')
    .filter((tool) => tool.inspector !== undefined && !tool.refusal?.(subject))
    .sort((one, other) => one.inspector! - other.inspector!);
  const isDownloading = useDownloadedKeys(bucketName).has(key);
  const progress = useDownloadProgress(key);
  const Icon = fileKindIcons[fileKindForKey(key)];
  return (
    <div className="space-y-4 py-4">
      <SmallPicture key={key} bucketName={bucketName} item={item} />
      <div className="flex items-start gap-2">
        <Icon aria-hidden className="mt-0.5 size-4 shrink-0 text-muted" />
        <h3 className="wrap-anywhere max-h-25 min-w-0 overflow-y-auto">
          <ExactName name={key.slice(folder.length) || key} className="font-medium font-sans text-sm" />
        </h3>
      </div>
      <div>
        <Address label="S3 URI" text={objectUri({ bucketName, key })} />
        <Address label="ARN" text={objectArn({ bucketName, key })} />
      </div>
      <div className="flex flex-wrap items-center gap-1.5">
        <Button size="sm" onClick={() => openTool('object-preview', subject)}>
          <Eye />
          Preview
        </Button>
        <Button
          size="sm"
          variant="outline"
          loading={isDownloading}
          loadingText={progress.text}
          onClick={() => openTool('object-download', subject)}
        >
          <Download />
          Download
        </Button>
        <div className="flex">
          {buttons.map(({ id, label, icon: Icon }) => (
            <IconButton key={id} label={label} compact onClick={() => openTool(id, subject)}>
              <Icon />
            </IconButton>
          ))}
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
      <div className="border-line border-t pt-2">
        <PropertyRow label="Size" value={formatObjectSize(size)} />
        <PropertyRow label="Storage class" value={storageClass ?? '—'} />
        <PropertyRow label="Last modified" value={lastModified ? formatDateTime(lastModified) : '—'} />
        <PropertyRow
          label="Folder"
          value={folder ? <ExactName name={folder} className="font-sans text-sm" /> : '—'}
        />
      </div>
      <p className="border-line border-t pt-3 text-muted text-xs">
        Permissions, tags and versions come with a later version of Corvane.
      </p>
    </div>
  );
}

/** One line is enough: name and folder stand elsewhere in full. */
function Address({ label, text }: { label: string; text: string }) {
  const shown = visibleName(text);
  const line = (
    <span title={shown} className="block truncate whitespace-pre">
      {shown}
    </span>
  );
  return <PropertyRow label={label} value={line} copyable={text} mono />;
}
