// A group of related fields in the product editor.
import type { ReactNode } from 'react';

interface PanelProps {
  title?: ReactNode;
  note?: string;
  children: ReactNode;
}

export function Panel({ title, note, children }: PanelProps) {
  return (
    <section className="flex flex-col gap-3.5 rounded-card border border-line bg-raised p-4">
      {title && (
        <header>
          <h3 className="flex items-center gap-2 font-bold">{title}</h3>
          {note && <p className="mt-0.5 text-xs leading-snug text-muted">{note}</p>}
        </header>
      )}
      {children}
    </section>
  );
}
