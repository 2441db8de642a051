import type { PreviewMetadata } from '@corvane/bridge/objects/browsing.ts';
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { decodeBase64, decodeDataUrlText, payloadOf } from './decodeDataUrlText.ts';
import { howToShow } from './howToShow.ts';

/** A text shows its beginning only. */
const PREVIEW_TEXT_MAX_CHARS = 2_000;

interface ObjectContentViewProps {
  objectKey: string;
  metadata: PreviewMetadata;
  /** The content as a data URL; absent when it is too large, or of a type that the window cannot show. */
  previewData: string | undefined;
}

/** Shows what is in an object. That comes from outside: nothing in it is ever run, no page and no drawing's script. */
export function ObjectContentView({ objectKey, metadata, previewData }: ObjectContentViewProps) {
  const { kind, type } = howToShow(objectKey, metadata);
  const [isBroken, setBroken] = useState(false);
  const onError = () => setBroken(true);

  if (metadata.size === 0) return <Note>This object is empty.</Note>;
  if (metadata.isArchived)
    return <Note>The content of an archived object can be read once it has been restored.</Note>;
  if (isBroken) return <Note>This {kind} cannot be shown here. Download it to open it.</Note>;
  if (previewData && kind === 'text')
    return <TextContent previewData={previewData} charset={metadata.charset} />;
  if (previewData && kind === 'image') {
    const charset = metadata.charset ? `;charset=${metadata.charset}` : '';
    return (
      <img
        src={`data:${type}${charset};base64,${payloadOf(previewData)}`}
        alt={objectKey}
        // Held over the browser, the picture would pass for a file that is to be uploaded.
        draggable={false}
        onError={onError}
        className="mx-auto max-h-64 max-w-full rounded-md"
      />
    );
  }
  if (kind === 'video' || kind === 'audio') {
    if (previewData) return <Player kind={kind} type={type} previewData={previewData} onError={onError} />;
    return kind === 'video' ? (
      <Note title="Video file detected">This video is too large to preview inline. Download it to view.</Note>
    ) : (
      <Note title="Audio file detected">
        This audio file is too large to preview inline. Download it to listen.
      </Note>
    );
  }
  // Content that could be shown is missing only when there is too much of it.
  if (metadata.mime?.startsWith(`${kind}/`))
    return <Note>This {kind} is too large to preview inline. Download it to view.</Note>;
  return <Note>This file type is not previewable. (Try downloading instead.)</Note>;
}

function Note({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <div className="grid min-h-24 place-content-center gap-1 text-balance text-center">
      {title && <p className="font-medium">{title}</p>}
      <p className="text-muted">{children}</p>
    </div>
  );
}

function TextContent({ previewData, charset }: { previewData: string; charset: string | undefined }) {
  const { text, truncated } = useMemo(
    () => decodeDataUrlText(previewData, charset, PREVIEW_TEXT_MAX_CHARS),
    [previewData, charset],
  );
  return (
    <pre className="wrap-anywhere max-h-64 select-text overflow-auto whitespace-pre-wrap rounded-md border border-line bg-canvas p-3 font-mono text-code">
      {text}
      {truncated && '\n…(truncated)'}
    </pre>
  );
}

interface PlayerProps {
  kind: 'video' | 'audio';
  type: string;
  previewData: string;
  onError: () => void;
}

/** The window's rules let media come from a Blob only, not from a data URL. */
function Player({ kind: Media, type, previewData, onError }: PlayerProps) {
  const [source, setSource] = useState<string>();
  useEffect(() => {
    const address = URL.createObjectURL(new Blob([decodeBase64(payloadOf(previewData))], { type }));
    setSource(address);
    return () => URL.revokeObjectURL(address);
  }, [previewData, type]);
  return (
    <Media
      src={source}
      controls
      preload="metadata"
      onError={onError}
      className={Media === 'video' ? 'mx-auto max-h-64 max-w-full rounded-md' : 'w-full'}
    />
  );
}
