// What a product is called and how it is found: name, category, codes and description.
import type { Category } from '@shared/routes/catalog';
import { useRef, useState } from 'react';
import { BarcodeCameraModal } from '../../../features/scan';
import { api } from '../../../lib/api';
import { toast, useAction } from '../../../state';
import { Button, Input, Textarea, useScan } from '../../../ui';
import { CreatableSelect } from './CreatableSelect';
import type { ProductForm } from './product-form';

const NEW_CATEGORY = '__new_category__';

interface IdentityFieldsProps {
  form: ProductForm;
  isNew: boolean;
  categories: readonly Category[];
  onCategoryCreated: (category: Category) => void;
}

export function IdentityFields(props: IdentityFieldsProps) {
  const { form, isNew, categories, onCategoryCreated } = props;
  const [isScanning, setIsScanning] = useState(false);
  const barcodeField = useRef<HTMLInputElement>(null);
  useScan((barcode) => {
    // A stray scan must not replace a barcode unnoticed.
    if (form.values.barcode) toast.info('Tap the Barcode field and scan again to replace it.');
    else form.set({ barcode });
  }, barcodeField);

  const createCategory = useAction(
    async (name: string) => {
      let category = categories.find((one) => one.name.toLowerCase() === name.toLowerCase());
      if (category) {
        toast.info(`“${category.name}” already exists — it is selected.`);
      } else {
        category = await api.catalog.saveCategory({ name, businessType: 'both' });
        onCategoryCreated(category);
        toast.success(`Category “${category.name}” created.`);
      }
      form.set({ categoryId: category.id });
    },
    { failure: 'Could not create that category.' },
  );

  return (
    <>
      <Input
        label="Product name"
        placeholder="Cappuccino"
        data-autofocus={isNew || undefined}
        data-scan="refuse"
        {...form.field('name')}
      />
      <CreatableSelect
        label="Category"
        options={[
          { value: '', label: 'Uncategorised' },
          ...categories.map(({ id, name }) => ({ value: id, label: name })),
        ]}
        value={form.values.categoryId}
        onChange={(categoryId) => form.set({ categoryId })}
        createOption={{ value: NEW_CATEGORY, label: '+ Create a new category…' }}
        textBox={{
          label: 'New category',
          placeholder: 'e.g. Snacks, Paint, Photo prints',
          maxLength: 40,
          hint: 'It is created now and selected for this product.',
        }}
        busy={createCategory.busy}
        onCreate={createCategory.run}
      />
      <div className="relative -mb-5 grid grid-cols-2 gap-3">
        <Input label="SKU" hint="Left blank, one is generated." {...form.field('sku')} />
        <div className="flex min-w-0 flex-col gap-2">
          <Input
            ref={barcodeField}
            label="Barcode"
            hint="Scanning this rings the item instantly."
            onFocus={({ target }) => target.select()}
            {...form.field('barcode')}
          />
          <Button size="sm" icon="scan" className="self-start" onClick={() => setIsScanning(true)}>
            Scan barcode
          </Button>
        </div>
      </div>
      <Textarea label="Description" rows={2} data-scan="refuse" {...form.field('description')} />
      <BarcodeCameraModal
        open={isScanning}
        onClose={() => setIsScanning(false)}
        onScan={(barcode) => {
          form.set({ barcode });
          return true;
        }}
      />
    </>
  );
}
