/*
 * Lays out the support dialog around a mailto link and DiagnosticsReport. The caller owns whether
 * it is open and learns of a wish to change that through onOpenChange. The preview and its status
 * live in DiagnosticsReport, which goes away with the dialog's content, so a reopened dialog
 * starts without a preview.
 */
import { supportEmail } from '@corvane/bridge/app/product.ts';
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '../../ui/index.ts';
import { DiagnosticsReport } from './DiagnosticsReport.tsx';

interface ContactSupportDialogProps {
  open: boolean;
  /**
   * Called with the wanted state; the dialog closes only when the caller then passes open as
   * false.
   */
  onOpenChange: (open: boolean) => void;
}

/** Names the support address and helps to attach a diagnostics report. It sends nothing itself. */
export function ContactSupportDialog({ open, onOpenChange }: ContactSupportDialogProps) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="max-w-[36rem]">
        <DialogHeader>
          <DialogTitle>Contact Support</DialogTitle>
          <DialogDescription>
            Get product help or send a feature request to the Corvane team.
          </DialogDescription>
        </DialogHeader>
        <p>
          Need help or have a feature request? We're here to assist you.
          <br />
          Email us at{' '}
          <a
            href={`mailto:${supportEmail}`}
            target="_blank"
            rel="noopener noreferrer"
            className="rounded-sm font-medium text-accent underline underline-offset-2 hover:text-accent-hover"
          >
            {supportEmail}
          </a>{' '}
          and we'll get back to you within 3 business days.
        </p>
        <DiagnosticsReport />
        <p className="text-muted text-xs">
          Corvane is an independent client for Amazon S3 and is not affiliated with or endorsed by Amazon Web
          Services.
        </p>
      </DialogContent>
    </Dialog>
  );
}
