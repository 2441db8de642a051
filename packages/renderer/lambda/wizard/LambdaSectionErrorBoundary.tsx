import { TriangleAlert } from 'lucide-react';
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { Button } from '../../ui/index.ts';

interface Props {
  /** What is shown here, as in "The Code step". */
  section: string;
  /** With another value, it tries again by itself. */
  resetKey: unknown;
  /** What the user has not lost. */
  stays?: string;
  /** Gives what is shown instead a place, where the section would have made its own. */
  wrapFallback?: (fallback: ReactNode) => ReactNode;
  children: ReactNode;
}

/** Keeps a part of the builder that cannot be drawn from taking the others with it. */
export class LambdaSectionErrorBoundary extends Component<Props, { crash?: { error: unknown } | undefined }> {
  override state: { crash?: { error: unknown } | undefined } = {};

  static getDerivedStateFromError(error: unknown) {
    return { crash: { error } };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    console.error(`[LambdaBuilder] ${this.props.section} crashed:`, error, componentStack);
  }

  override componentDidUpdate({ resetKey }: Props): void {
    if (this.state.crash && resetKey !== this.props.resetKey) this.setState({ crash: undefined });
  }

  override render(): ReactNode {
    const { crash } = this.state;
    const {
      section,
      stays = 'The rest of Lambda Builder still works and your settings are kept.',
      wrapFallback = (fallback) => fallback,
      children,
    } = this.props;
    if (!crash) return children;
    const error = crash.error instanceof Error ? crash.error : new Error(String(crash.error));
    const details = `${section}: ${error.name}: ${error.message}\n${error.stack ?? ''}`;
    return wrapFallback(
      <div role="alert" className="grid justify-items-center gap-2 p-8 text-center">
        <TriangleAlert aria-hidden className="size-6 text-danger" />
        <h3 className="font-semibold">{section} couldn't be displayed</h3>
        <p className="text-muted text-sm">{stays}</p>
        <p className="wrap-anywhere select-text font-mono text-xs">{error.message}</p>
        <div className="mt-2 flex gap-2">
          <Button variant="outline" size="sm" onClick={() => this.setState({ crash: undefined })}>
            Try again
          </Button>
          <Button
            variant="ghost"
            size="sm"
            onClick={() => void api.writeClipboardText(details).catch(console.warn)}
          >
            Copy error details
          </Button>
        </div>
      </div>,
    );
  }
}
