import { RefreshCw } from 'lucide-react';
import { messageOf } from '../../answers/messageOf.ts';
import { useRead } from '../../requests/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { Badge, IconButton, InlineNotice, NoticeButton, Skeleton } from '../../ui/index.ts';

/** The functions that Corvane has made where the bucket is. */
export function ExistingFunctions({ region }: { region: string }) {
  const reading = useRead({
    key: ['lambdaBuilderFunctions', region],
    request: () => api.lambdaBuilderListFunctions({ region, maxItems: 50 }),
  });
  const read = () => void reading.refetch();
  return (
    <aside
      aria-label="Existing Functions"
      className="grid w-64 shrink-0 content-start gap-3 overflow-y-auto border-line border-l p-4 max-lg:hidden"
    >
      <header className="flex items-start justify-between gap-2">
        <div>
          <h3 className="font-medium text-sm">Existing Functions</h3>
          <p className="text-muted text-xs">Lambda functions in {region}</p>
        </div>
        <IconButton compact label="Refresh" loading={reading.isFetching} onClick={read}>
          <RefreshCw />
        </IconButton>
      </header>
      {reading.isLoadingError ? (
        <InlineNotice variant="danger" title="The functions could not be listed">
          {messageOf(reading.error, 'Unknown error')}
          <NoticeButton onClick={read}>Try again</NoticeButton>
        </InlineNotice>
      ) : reading.isPending ? (
        <Skeleton className="h-16" />
      ) : reading.data.functions.length === 0 ? (
        <p className="text-muted text-xs">No Lambda functions found</p>
      ) : (
        <ul className="grid gap-2">
          {reading.data.functions.map((each) => (
            <li key={each.functionArn} className="grid gap-1.5 rounded-md border border-line p-3 text-xs">
              <code className="wrap-anywhere font-medium">{each.functionName}</code>
              <span className="flex items-center gap-2 text-muted">
                <Badge variant="outline">{each.runtime}</Badge>
                {each.memorySize} MB
              </span>
              {each.description && <span className="line-clamp-2 text-muted">{each.description}</span>}
              {each.lastModified && <span className="text-muted">{formatDateTime(each.lastModified)}</span>}
            </li>
          ))}
        </ul>
      )}
    </aside>
  );
}
