import type { VersionRow } from '../../bucket-settings/index.ts';

interface Props {
  bucketName: string;
  objectKey: string;
  /** The older one. */
  left: VersionRow;
  right: VersionRow;
  onBack: () => void;
}

/** How two versions of an object differ. */
export function VersionCompareView(_: Props) {
  return null;
}
