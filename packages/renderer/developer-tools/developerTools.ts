import { Columns2, FileDiff, Link2, type LucideIcon, SquareFunction } from 'lucide-react';

interface DeveloperTool {
  /** By which it is asked for. */
  tab: string;
  label: string;
  description: string;
  /** What it says on other servers, if only AWS has what it is for. */
  elsewhere?: string;
  icon: LucideIcon;
}

/** The developer tools in the order in which they are offered. */
export const developerTools: readonly DeveloperTool[] = [
  { tab: 'diff', label: 'Diff Tool', description: 'Compare objects or bucket contents', icon: FileDiff },
  {
    tab: 'lambda',
    label: 'Lambda Builder',
    description: 'Build & deploy Lambda functions with S3 triggers',
    elsewhere: 'Needs AWS: only there do buckets start functions',
    icon: SquareFunction,
  },
  {
    tab: 'dragdrop',
    label: 'Two-Pane Sync',
    description: 'Compare and sync local or S3 folders',
    icon: Columns2,
  },
  { tab: 'uri', label: 'URI Builder', description: 'Build S3 URIs and ARNs', icon: Link2 },
];
