import type { ToolDialogProps } from '../../window/index.ts';
import { AdvancedFeaturesDialog } from '../dialogs/AdvancedFeaturesDialog.tsx';

/** The advanced features, at the batch jobs. */
export function BatchOperationsDialog(dialog: ToolDialogProps) {
  return <AdvancedFeaturesDialog {...dialog} tab="batch" />;
}
