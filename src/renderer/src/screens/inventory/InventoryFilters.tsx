// The stock page's filter bar.
import type { BusinessProfile } from '@shared/business';
import { num } from '../../lib/format';
import { useApp } from '../../state';
import { Badge, SearchField, Segmented, type SegmentedOption, Select } from '../../ui';
import { ARCHIVED, type Filters, type Inventory } from './use-inventory';
import type { useStockBranch } from './use-stock-branch';

export type Layout = 'list' | 'map';

interface InventoryFiltersProps {
  inventory: Inventory;
  profile: BusinessProfile;
  branch: ReturnType<typeof useStockBranch>;
  layout: Layout;
  onLayout: (layout: Layout) => void;
}

export function InventoryFilters(props: InventoryFiltersProps) {
  const { inventory, profile, branch, layout, onLayout } = props;
  const { filters, filter, categories, lowCount, outCount } = inventory;
  const isOwner = useApp((app) => app.user?.role === 'owner');
  const views: SegmentedOption<Filters['view']>[] = [
    { value: 'all', label: 'Everything' },
    { value: 'low', label: `Needs reorder${lowCount ? ` (${lowCount})` : ''}` },
  ];
  if (profile.usesMaterials) views.push({ value: 'materials', label: 'Materials' });

  return (
    <>
      <SearchField
        placeholder={
          profile.shelfLocations
            ? 'Find a medicine by name, barcode or rack…'
            : 'Search by name, SKU or barcode…'
        }
        className="basis-44!"
        value={filters.search}
        onChange={(search) => filter({ search })}
        // A scan ends with Enter; selecting the code lets the next scan replace it.
        onKeyDown={({ key, currentTarget }) => key === 'Enter' && currentTarget.select()}
      />
      {isOwner && branch.branches.length > 1 && (
        <Select
          aria-label="Branch"
          className="w-48"
          options={branch.branches.map(({ id, name }) => ({ value: id, label: `${name} stock` }))}
          value={branch.shown?.id}
          onChange={({ target }) => branch.choose(target.value)}
        />
      )}
      {profile.shelfLocations && (
        <Segmented
          aria-label="Layout"
          options={[
            { value: 'list', label: 'List', icon: 'list' },
            { value: 'map', label: 'Shelf map', icon: 'grid' },
          ]}
          value={layout}
          onChange={onLayout}
        />
      )}
      <Select
        aria-label="Category"
        className="w-44"
        options={[
          { value: '', label: 'All categories' },
          ...categories.map(({ id, name, itemCount }) => ({
            value: id,
            label: `${name} (${num(itemCount)})`,
          })),
          { value: ARCHIVED, label: 'Archived products' },
        ]}
        value={filters.categoryId ?? ''}
        onChange={({ target }) => filter({ categoryId: target.value || null })}
      />
      <Segmented
        aria-label="View"
        options={views}
        value={filters.view}
        onChange={(view) => filter({ view })}
      />
      {outCount > 0 && <Badge tone="danger">{outCount} out of stock</Badge>}
    </>
  );
}
