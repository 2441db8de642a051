import { Database } from 'lucide-react';
import { PageState } from '../ui/index.ts';

/** For buckets of other servers, which make no inventory reports. */
export function OnlyAtAws() {
  return (
    <PageState
      variant="empty"
      icon={<Database />}
      title="Only buckets at AWS can be indexed"
      description="The index is made from S3 Inventory reports, which this server does not write. Folders and searches list the bucket itself."
    />
  );
}
