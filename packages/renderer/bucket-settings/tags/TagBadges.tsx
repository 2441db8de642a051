/*
 * Lists tags as badges that are cut off where space runs out, each with a tooltip for the full
 * text. A limit turns the rest into a count.
 */
import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Badge, Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from '../../ui/index.ts';

/**
 * With five tags and a limit of 3, three badges show and the other two are counted. Without a
 * limit all tags show and no count follows.
 */
interface Props {
  tags: readonly Tag[];
  /** How many tags show; the others are counted. */
  limit?: number;
}

/** Tags to read, each on one line at most. Its tooltip has a long one in full. */
export function TagBadges({ tags, limit = tags.length }: Props) {
  if (tags.length === 0) return <p className="text-muted text-xs">No tags</p>;
  return (
    <TooltipProvider delayDuration={250}>
      <ul className="@container flex flex-wrap gap-1.5">
        {tags.slice(0, limit).map((tag) => (
          <TagBadge key={tag.key} tag={tag} />
        ))}
        {tags.length > limit && (
          <li className="text-muted text-xs tabular-nums">+{formatCount(tags.length - limit)}</li>
        )}
      </ul>
    </TooltipProvider>
  );
}

/**
 * The key does not shrink and takes up to 60% of the list's width; the value gives way first.
 */
function TagBadge({ tag }: { tag: Tag }) {
  // Converted once, so that badge and tooltip show the same text.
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
