import { Component, type ErrorInfo, type ReactNode } from 'react';
import { CrashScreen } from './CrashScreen.tsx';
import { reportRendererError } from './reportRendererError.ts';

interface Props {
  children: ReactNode;
  /** Shown in place of the crash screen. */
  fallback?: ReactNode;
}

interface State {
  /** Wrapped, as anything can be thrown. */
  crash: { error: unknown; componentStack?: string | null | undefined } | undefined;
}

/** Shows the crash screen when drawing what it holds has failed, and reports the failure. */
export class AppErrorBoundary extends Component<Props, State> {
  override state: State = { crash: undefined };

  static getDerivedStateFromError(error: unknown): State {
    return { crash: { error } };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    console.error('Uncaught error:', error, componentStack);
    reportRendererError('boundary', error, componentStack);
    this.setState({ crash: { error, componentStack } });
  }

  override render(): ReactNode {
    const { crash } = this.state;
    if (!crash) return this.props.children;
    return (
      this.props.fallback ?? <CrashScreen {...crash} onTryAgain={() => this.setState({ crash: undefined })} />
    );
  }
}
