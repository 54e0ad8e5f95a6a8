// The sample floors: zones of tables, bays and studios, and three kinds of hotel room.
import type { BusinessType } from '@shared/business';
import type { RoomFeatures, RoomPricing } from '@shared/routes/tables';

export interface SampleZone {
  zone: string;
  prefix: string;
  count: number;
  seats: number;
}

export interface SampleRoomKind extends RoomPricing {
  features: RoomFeatures;
}

export const FLOORS: Readonly<Partial<Record<BusinessType, readonly SampleZone[]>>> = {
  restaurant: [
    { zone: 'Indoor Lounge', prefix: 'B', count: 8, seats: 4 },
    { zone: 'Brew Bar', prefix: 'S', count: 6, seats: 1 },
    { zone: 'Sunlit Patio', prefix: 'P', count: 6, seats: 4 },
    { zone: 'Private Tasting', prefix: 'T', count: 4, seats: 6 },
  ],
  carwash: [
    { zone: 'Wash bays', prefix: 'W', count: 4, seats: 1 },
    { zone: 'Detailing', prefix: 'D', count: 2, seats: 1 },
    { zone: 'Waiting', prefix: 'Q', count: 4, seats: 1 },
  ],
  studio: [
    { zone: 'Shooting rooms', prefix: 'ST', count: 3, seats: 6 },
    { zone: 'Makeup & wardrobe', prefix: 'MU', count: 2, seats: 2 },
  ],
};

/** Each kind fills one floor, starting at floor 1. */
export const ROOM_KINDS: readonly SampleRoomKind[] = [
  {
    rate: 65,
    extraPersonRate: 15,
    hourlyRate: 8,
    features: {
      ac: 'non_ac',
      beds: 1,
      bedType: 'Double',
      chairs: 2,
      fans: 1,
      extras: ['Wi-Fi', 'Hot water'],
    },
  },
  {
    rate: 95,
    extraPersonRate: 20,
    hourlyRate: 12,
    features: {
      ac: 'ac',
      beds: 1,
      bedType: 'Queen',
      chairs: 2,
      fans: 1,
      extras: ['TV', 'Wi-Fi', 'Hot water', 'Mini fridge'],
    },
  },
  {
    rate: 150,
    extraPersonRate: 25,
    hourlyRate: 18,
    features: {
      ac: 'ac',
      beds: 2,
      bedType: 'King',
      chairs: 4,
      fans: 2,
      extras: ['TV', 'Wi-Fi', 'Hot water', 'Balcony', 'Sea view'],
    },
  },
];
