import { Dialog, DialogContent, DialogDescription, DialogTitle } from '../../ui/index.ts';
import { LambdaBuilderDialog, type LambdaBuilderProps } from './LambdaBuilderDialog.tsx';
import { LambdaSectionErrorBoundary } from './LambdaSectionErrorBoundary.tsx';

/** The builder, which takes nothing else of the window with it should it fail. Mount it anew for each opening. */
export function LambdaBuilderGuard(props: LambdaBuilderProps) {
  const { open, onOpenChange } = props;
  return (
    <LambdaSectionErrorBoundary
      section="Lambda Builder"
      resetKey={open}
      stays="The drafts that you have saved are kept."
      wrapFallback={(fallback) => (
        <Dialog open={open} onOpenChange={onOpenChange}>
          <DialogContent>
            <DialogTitle>Lambda Builder</DialogTitle>
            <DialogDescription>Something went wrong while showing the builder.</DialogDescription>
            {fallback}
          </DialogContent>
        </Dialog>
      )}
    >
      <LambdaBuilderDialog {...props} />
    </LambdaSectionErrorBoundary>
  );
}
