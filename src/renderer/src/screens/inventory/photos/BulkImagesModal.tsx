// Attaches a folder of photos to products, paired by their file names.

import type { Product } from '@shared/routes/catalog';
import { plural } from '@shared/words';
import { useCallback, useState } from 'react';
import { api } from '../../../lib/api';
import { toast, useAction } from '../../../state';
import { Badge, Button, FormButtons, Modal, Switch } from '../../../ui';
import { PickCard } from '../PickCard';
import { CONFIDENT_SCORE, type Pairing, PairingRow } from './PairingRow';

const MAX_PRODUCTS = 5000;

interface BulkImagesModalProps {
  open: boolean;
  onClose: () => void;
  onDone: () => Promise<void>;
}

export function BulkImagesModal({ open, onClose, onDone }: BulkImagesModalProps) {
  const [rows, setRows] = useState<Pairing[]>([]);
  const [products, setProducts] = useState<ReadonlyMap<string, Product>>(new Map());
  const [replace, setReplace] = useState(false);
  const selected = rows.filter(({ include, chosenId }) => include && chosenId);
  const overwriteCount = selected.filter(({ hasPhoto }) => hasPhoto).length;
  const toAttach = selected.filter(({ hasPhoto }) => replace || !hasPhoto);

  const read = useAction(
    async (pick: () => Promise<string[]>) => {
      const files = await pick();
      if (files.length === 0) return;
      const [matches, { items }] = await Promise.all([
        api.catalog.matchImages(files),
        api.catalog.products({ limit: MAX_PRODUCTS }),
      ]);
      const pairings = matches.map((match) => ({
        ...match,
        chosenId: match.productId,
        include: match.score >= CONFIDENT_SCORE,
        hasPhoto: match.alreadyHasImage,
      }));
      setProducts(new Map(items.map((product) => [product.id, product])));
      setRows(pairings);
      const confident = pairings.filter(({ include }) => include).length;
      toast.success(
        `Read ${plural(files.length, 'image')}.`,
        `${confident} matched confidently — check the rest before applying.`,
      );
    },
    { failure: 'Those images could not be read.' },
  );

  const attach = useAction(
    () =>
      api.catalog.applyImages(
        toAttach.map(({ file, chosenId }) => ({ file, productId: chosenId })),
      ),
    {
      failure: 'The images could not be applied.',
      async onDone({ applied, errors }) {
        (applied > 0 ? toast.success : toast.warn)(
          `Attached ${plural(applied, 'photograph')}.`,
          errors.length > 0
            ? `${errors.length} could not be copied.`
            : 'They appear on the register immediately.',
        );
        await onDone();
        setRows([]);
        onClose();
      },
    },
  );

  const changeRow = useCallback((changed: Pairing) => {
    setRows((all) => all.map((row) => (row.file === changed.file ? changed : row)));
  }, []);

  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissible={!attach.busy}
      size="xl"
      icon="image"
      title="Add photographs to products"
      subtitle="Name the files after the product, the SKU or the barcode and they pair themselves."
      badge={rows.length > 0 && <Badge>{plural(rows.length, 'file')}</Badge>}
      footer={
        <fieldset disabled={attach.busy} className="contents">
          {rows.length > 0 && (
            <>
              <div className="mr-auto">
                <Switch
                  label="Replace existing photos"
                  hint={
                    overwriteCount > 0 &&
                    plural(
                      overwriteCount,
                      'selected product already has one',
                      'selected products already have one',
                    )
                  }
                  className="flex-row-reverse"
                  checked={replace}
                  onChange={setReplace}
                />
              </div>
              <Button variant="plain" icon="undo" onClick={() => setRows([])}>
                Start over
              </Button>
            </>
          )}
          <FormButtons
            onCancel={onClose}
            disabled={toAttach.length === 0}
            loading={attach.busy}
            onClick={() => attach.run()}
          >
            {toAttach.length > 0
              ? `Attach ${plural(toAttach.length, 'photo')}`
              : 'Nothing selected'}
          </FormButtons>
        </fieldset>
      }
    >
      {rows.length > 0 ? (
        <ul aria-label="Photographs" className="flex flex-col gap-2">
          {rows.map((row) => (
            <PairingRow key={row.file} row={row} products={products} onChange={changeRow} />
          ))}
        </ul>
      ) : (
        <div className="grid grid-cols-2 gap-4 narrow:grid-cols-1">
          <PickCard
            primary
            icon="folder"
            title="Choose a folder"
            detail="Every image in the folder is read and paired at once. The usual way to do a whole catalogue."
            busy={read.busy}
            onClick={() => read.run(api.sys.pickImageFolder)}
          />
          <PickCard
            icon="image"
            title="Choose individual files"
            detail="Pick a handful of images when you are only filling in the gaps."
            busy={read.busy}
            onClick={() => read.run(api.sys.pickImage)}
          />
          <MatchingRules />
        </div>
      )}
    </Modal>
  );
}

function MatchingRules() {
  return (
    <section className="col-span-full rounded-card border border-line bg-raised p-4">
      <h3 className="font-bold">How filenames are matched</h3>
      <ul className="mt-2 list-disc space-y-1 pl-5 text-muted [&_b]:font-semibold [&_b]:text-ink">
        <li>
          <b>SKU-00042.jpg</b> or <b>5449000054227.png</b> — matched exactly, every time.
        </li>
        <li>
          <b>flat-white.jpg</b>, <b>Flat_White.png</b> — matched on the product name; hyphens,
          underscores and capitals do not matter.
        </li>
        <li>Anything unmatched is listed so you can pair it by hand, or leave it out.</li>
      </ul>
    </section>
  );
}
