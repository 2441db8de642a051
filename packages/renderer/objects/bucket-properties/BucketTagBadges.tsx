import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useBucketTagging } from '../../bucket-settings/index.ts';
import { Badge, Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from '../../ui/index.ts';
import { ReadValue } from './ReadValue.tsx';

/** A bucket's tags, each on one line at most. Its tooltip has a long one in full. */
export function BucketTagBadges({ bucketName }: { bucketName: string }) {
  const reading = useBucketTagging(bucketName);
  return (
    <ReadValue what="the tags" permission="s3:GetBucketTagging" reading={reading}>
      {(tags) =>
        tags.length === 0 ? (
          <p className="text-muted text-xs">No tags</p>
        ) : (
          <TooltipProvider delayDuration={250}>
            <ul className="@container flex flex-wrap gap-1.5">
              {tags.map((tag) => (
                <TagBadge key={tag.key} tag={tag} />
              ))}
            </ul>
          </TooltipProvider>
        )
      }
    </ReadValue>
  );
}

function TagBadge({ tag }: { tag: Tag }) {
  const [key, value] = [visibleName(tag.key), visibleName(tag.value)];
  return (
    <li className="max-w-full">
      <Tooltip>
        <TooltipTrigger asChild>
          <Badge variant="secondary" className="max-w-full gap-0 whitespace-pre">
            <span className="max-w-[60cqi] shrink-0 truncate">{key}</span>
            {' = '}
            <span className="truncate">{value}</span>
          </Badge>
        </TooltipTrigger>
        <TooltipContent className="wrap-anywhere whitespace-pre-wrap text-wrap">
          <bdi>{key}</bdi> = <bdi>{value}</bdi>
        </TooltipContent>
      </Tooltip>
    </li>
  );
}
