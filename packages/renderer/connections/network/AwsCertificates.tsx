/*
 * Explains where AWS connections find a private CA and shows the bundle path it is given, or 'not
 * set' when that is undefined or empty. It only displays and changes no setting.
 */
import { SettingsSection } from './SettingsSection.tsx';

/** Tells where connections to AWS find a private CA. */
export function AwsCertificates({ awsCaBundle }: { awsCaBundle: string | undefined }) {
  return (
    <SettingsSection title="AWS endpoints">
      <p className="text-muted">
        AWS connections use the standard AWS CLI settings: the <Code>AWS_CA_BUNDLE</Code> environment
        variable, or <Code>ca_bundle = /path/ca.pem</Code> in the profile's section of{' '}
        <Code>~/.aws/config</Code>. Self-signed exceptions are never applied to AWS.
      </p>
      <p className="wrap-anywhere select-text">
        AWS_CA_BUNDLE: {awsCaBundle ? <Code>{awsCaBundle}</Code> : 'not set'}
      </p>
    </SettingsSection>
  );
}

/**
 * Children must be one plain string, so nothing can be nested inside.
 */
function Code({ children }: { children: string }) {
  return <code className="rounded-sm bg-hover px-1 py-0.5 text-ink text-xs">{children}</code>;
}
