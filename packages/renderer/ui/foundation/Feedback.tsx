/*
 * Shows four badges, three notices and three progress bars in rows of their own, all with fixed
 * content. The notices get their heading as a `title`, while the alert is put together from its
 * title and description parts.
 */
import { Alert, AlertDescription, AlertTitle } from '../Alert.tsx';
import { Badge } from '../Badge.tsx';
import { InlineNotice } from '../InlineNotice.tsx';
import { Progress } from '../Progress.tsx';
import { Section } from './Section.tsx';

/** How outcomes and progress are told. */
export function Feedback() {
  // The bars have no visible text beside them, so each needs an `aria-label` to be told apart.
  // Their values of 72, 100 and 35 are constants, and none of them moves.
  return (
    <Section title="Semantic feedback">
      <div className="flex flex-col gap-5">
        <div className="flex flex-wrap gap-2">
          <Badge variant="success">Synced</Badge>
          <Badge variant="warning">Stale</Badge>
          <Badge variant="destructive">Failed</Badge>
          <Badge variant="info">Scanning</Badge>
        </div>
        <div className="grid grid-cols-3 gap-3">
          <InlineNotice variant="success" title="Upload complete">
            12 objects are now available.
          </InlineNotice>
          <InlineNotice variant="warning" title="Metrics delayed">
            CloudWatch may take 24–48 hours.
          </InlineNotice>
          <Alert variant="destructive">
            <AlertTitle>Permission denied</AlertTitle>
            <AlertDescription>The active profile cannot update this bucket policy.</AlertDescription>
          </Alert>
        </div>
        <div className="grid grid-cols-3 gap-3">
          <Progress value={72} aria-label="Uploading" />
          <Progress value={100} variant="success" aria-label="Uploaded" />
          <Progress value={35} variant="danger" aria-label="Failed" />
        </div>
      </div>
    </Section>
  );
}
