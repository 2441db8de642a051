/*
 * Shows the address of a bucket just set up as a website, with buttons to copy or open it,
 * followed by the remaining steps and some warnings. The texts are fixed lists; only the address
 * and the bucket's name come in as props. It keeps no state of its own: the parent decides when it
 * is open, and each way of closing it ends in onClose.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Copy, ExternalLink } from 'lucide-react';
import type { ReactNode } from 'react';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  IconButton,
  InlineNotice,
  useCopyText,
} from '../../ui/index.ts';
import { openExternalLink } from '../../window/index.ts';
import { focusCreateButton } from './createButton.ts';

interface Props {
  isOpen: boolean;
  /**
   * Called both by the dialog's open change, with a boolean, and by the button, with a click
   * event. It takes no arguments, so it must mean "close" whatever it is passed.
   */
  onClose: () => void;
  /**
   * Shown, copied and opened exactly as given, so it has to be a complete address that a browser
   * can open.
   */
  websiteUrl: string;
  bucketName: string;
}

/**
 * Numbered by the ordered list, so the order here is the order the user follows. A title may be
 * markup, which cannot serve as a React key; the explanation is the key instead and therefore has
 * to be a plain string that differs from step to step.
 */
const steps: [title: ReactNode, explanation: string][] = [
  [
    <>
      Upload your <code>index.html</code> file
    </>,
    'Upload the index document to the root of the bucket. It is served when someone visits the website address.',
  ],
  [
    'Upload additional assets',
    'Upload the styles, scripts, images and other assets that the site needs. Keep the folder structure of your local project.',
  ],
  [
    'Upload error document (optional)',
    'If you specified an error document, upload it to the bucket root. This will be shown when a page is not found (404 error).',
  ],
  [
    'Verify public access',
    'Ensure your files are publicly readable. The bucket policy has been configured to allow public read access, but individual objects must also be publicly accessible.',
  ],
  [
    'Visit your website',
    "Once you've uploaded your files, visit the website URL above to see your static website live.",
  ],
];

/**
 * Each note is its own React key, so no two may read the same.
 */
const notes = [
  'Public access has been enabled for this bucket to allow website hosting.',
  'All objects uploaded to this bucket will be publicly accessible.',
  'Use HTTPS by setting up CloudFront if you need secure connections.',
  'The website URL uses HTTP. For production, consider using a custom domain with SSL.',
];

/** Tells where a new website is, and what it still needs. */
export function StaticWebsiteSetupDialog({ isOpen, onClose, websiteUrl, bucketName }: Props) {
  const copyText = useCopyText();
  // Only the wording is given here: useCopyText does the copying and picks the message for success
  // or failure.
  const copy = () =>
    copyText(websiteUrl, {
      copied: { title: 'URL Copied', message: 'Website URL copied to clipboard.' },
      failed: { message: 'Could not copy URL to clipboard.' },
    });
  // The new open state is ignored, because a dialog that is already open can only ask to be
  // closed. The bucket's name passes through visibleName before it is shown, while the address is
  // printed as it is, so that what is read matches what the two buttons use.
  return (
    <Dialog open={isOpen} onOpenChange={onClose}>
      <FramedDialogContent onCloseAutoFocus={focusCreateButton}>
        <FramedDialogHeader>
          <DialogTitle>Static Website Hosting Setup Complete</DialogTitle>
          <DialogDescription className="wrap-anywhere">
            Your bucket "{visibleName(bucketName)}" has been configured for static website hosting. Follow
            these steps to get your website online.
          </DialogDescription>
        </FramedDialogHeader>
        <DialogBody className="flex flex-col gap-5">
          <section>
            <h3 className="mb-1.5 font-medium">Your Website URL</h3>
            <div className="flex items-center gap-1 rounded-md border border-line-strong bg-canvas py-1 pr-1 pl-3">
              <span className="wrap-anywhere min-w-0 flex-1 select-text font-mono text-code">
                {websiteUrl}
              </span>
              <IconButton compact label="Copy website URL" title="Copy URL" onClick={copy}>
                <Copy aria-hidden />
              </IconButton>
              <IconButton
                compact
                label="Open website in browser"
                title="Open in browser"
                onClick={() => openExternalLink(websiteUrl)}
              >
                <ExternalLink aria-hidden />
              </IconButton>
            </div>
            <p className="mt-1.5 text-muted text-xs">
              Note: Your website will be available once you upload your files. Until then, it shows a sample
              page.
            </p>
          </section>
          <section>
            <h3 className="mb-1.5 font-medium">Next Steps</h3>
            <ol className="grid list-decimal gap-2 pl-5 marker:text-muted">
              {steps.map(([title, explanation]) => (
                <li key={explanation} className="pl-1">
                  <strong className="font-medium">{title}</strong>
                  <span className="block text-muted text-xs">{explanation}</span>
                </li>
              ))}
            </ol>
          </section>
          <InlineNotice variant="warning" title="Important notes">
            <ul className="mt-1 grid list-disc gap-1 pl-4">
              {notes.map((note) => (
                <li key={note}>{note}</li>
              ))}
            </ul>
          </InlineNotice>
        </DialogBody>
        <FramedDialogFooter>
          <Button onClick={onClose}>Got it</Button>
        </FramedDialogFooter>
      </FramedDialogContent>
    </Dialog>
  );
}
