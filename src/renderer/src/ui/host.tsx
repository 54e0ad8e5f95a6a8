// What the controls need of the window around them, so that none of them sends a request itself.
import { MotionConfig } from 'motion/react';
import { createContext, type ReactNode, use, useEffect } from 'react';
import { answerFastFingers, answerPresses, refuseStrayTaps } from './press';

export type NoticeKind = 'success' | 'error' | 'info' | 'warn';

export interface UiHost {
  /** A stored picture's path as an address that the page can show. */
  mediaUrl: (path: string | null | undefined) => string | null;
  /** The system's open dialog for pictures; nothing when it was cancelled. */
  pickImages: () => Promise<string[]>;
  /** Stores a copy of a picture and answers its path. A failure makes no notice of its own. */
  savePicture: (picture: PictureToSave) => Promise<string>;
  notify: (kind: NoticeKind, title: string, detail?: string) => void;
  /** The business's word for its spaces, such as "Tables". */
  spaces: string;
  reduceMotion: boolean;
}

export interface PictureToSave {
  prefix: string;
  /** A data URL, or the path of a file on this computer. */
  data: string;
  originalName?: string;
}

function absent(): never {
  throw new Error('This control needs a UiProvider around it.');
}

const HostContext = createContext<UiHost>({
  mediaUrl: (path) => path || null,
  pickImages: absent,
  savePicture: absent,
  notify: absent,
  spaces: 'Tables',
  reduceMotion: false,
});

/** Stands once around the whole window. */
export function UiProvider({ host, children }: { host: UiHost; children: ReactNode }) {
  useEffect(answerPresses, []);
  useEffect(refuseStrayTaps, []);
  useEffect(answerFastFingers, []);
  return (
    <HostContext value={host}>
      <MotionConfig reducedMotion={host.reduceMotion ? 'always' : 'user'}>{children}</MotionConfig>
    </HostContext>
  );
}

export const useUiHost = () => use(HostContext);
