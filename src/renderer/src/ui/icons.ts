// The window's icons by name. Imported one by one so that only these end up in the bundle.
import Armchair from 'lucide-react/icons/armchair';
import ArrowLeft from 'lucide-react/icons/arrow-left';
import ArrowRight from 'lucide-react/icons/arrow-right';
import Banknote from 'lucide-react/icons/banknote';
import BedDouble from 'lucide-react/icons/bed-double';
import Bell from 'lucide-react/icons/bell';
import Calendar from 'lucide-react/icons/calendar';
import Camera from 'lucide-react/icons/camera';
import Car from 'lucide-react/icons/car';
import ChartLine from 'lucide-react/icons/chart-line';
import Check from 'lucide-react/icons/check';
import ChevronDown from 'lucide-react/icons/chevron-down';
import ChevronLeft from 'lucide-react/icons/chevron-left';
import ChevronRight from 'lucide-react/icons/chevron-right';
import ChevronUp from 'lucide-react/icons/chevron-up';
import Clock from 'lucide-react/icons/clock';
import Cloud from 'lucide-react/icons/cloud';
import CloudOff from 'lucide-react/icons/cloud-off';
import Coffee from 'lucide-react/icons/coffee';
import Copy from 'lucide-react/icons/copy';
import CreditCard from 'lucide-react/icons/credit-card';
import Database from 'lucide-react/icons/database';
import Download from 'lucide-react/icons/download';
import Ellipsis from 'lucide-react/icons/ellipsis';
import ExternalLink from 'lucide-react/icons/external-link';
import Eye from 'lucide-react/icons/eye';
import EyeOff from 'lucide-react/icons/eye-off';
import Fan from 'lucide-react/icons/fan';
import FileText from 'lucide-react/icons/file-text';
import FolderOpen from 'lucide-react/icons/folder-open';
import Gift from 'lucide-react/icons/gift';
import Globe from 'lucide-react/icons/globe';
import History from 'lucide-react/icons/history';
import IdCard from 'lucide-react/icons/id-card';
import Image from 'lucide-react/icons/image';
import Info from 'lucide-react/icons/info';
import KeyRound from 'lucide-react/icons/key-round';
import Layers from 'lucide-react/icons/layers';
import LayoutDashboard from 'lucide-react/icons/layout-dashboard';
import LayoutGrid from 'lucide-react/icons/layout-grid';
import Link from 'lucide-react/icons/link';
import List from 'lucide-react/icons/list';
import Lock from 'lucide-react/icons/lock';
import LogOut from 'lucide-react/icons/log-out';
import Mail from 'lucide-react/icons/mail';
import MapPin from 'lucide-react/icons/map-pin';
import Maximize from 'lucide-react/icons/maximize';
import Menu from 'lucide-react/icons/menu';
import MessageCircle from 'lucide-react/icons/message-circle';
import Minus from 'lucide-react/icons/minus';
import Monitor from 'lucide-react/icons/monitor';
import Moon from 'lucide-react/icons/moon';
import Package from 'lucide-react/icons/package';
import Pause from 'lucide-react/icons/pause';
import Pencil from 'lucide-react/icons/pencil';
import Percent from 'lucide-react/icons/percent';
import Phone from 'lucide-react/icons/phone';
import Pill from 'lucide-react/icons/pill';
import Plug from 'lucide-react/icons/plug';
import Plus from 'lucide-react/icons/plus';
import Printer from 'lucide-react/icons/printer';
import QrCode from 'lucide-react/icons/qr-code';
import ReceiptText from 'lucide-react/icons/receipt-text';
import RefreshCw from 'lucide-react/icons/refresh-cw';
import Save from 'lucide-react/icons/save';
import ScanBarcode from 'lucide-react/icons/scan-barcode';
import Search from 'lucide-react/icons/search';
import Send from 'lucide-react/icons/send';
import Settings from 'lucide-react/icons/settings';
import ShieldCheck from 'lucide-react/icons/shield-check';
import ShoppingCart from 'lucide-react/icons/shopping-cart';
import SlidersHorizontal from 'lucide-react/icons/sliders-horizontal';
import Smartphone from 'lucide-react/icons/smartphone';
import Sparkles from 'lucide-react/icons/sparkles';
import Split from 'lucide-react/icons/split';
import Square from 'lucide-react/icons/square';
import Star from 'lucide-react/icons/star';
import Stethoscope from 'lucide-react/icons/stethoscope';
import Store from 'lucide-react/icons/store';
import Sun from 'lucide-react/icons/sun';
import Tag from 'lucide-react/icons/tag';
import Trash2 from 'lucide-react/icons/trash-2';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import Truck from 'lucide-react/icons/truck';
import Type from 'lucide-react/icons/type';
import Undo2 from 'lucide-react/icons/undo-2';
import Upload from 'lucide-react/icons/upload';
import User from 'lucide-react/icons/user';
import Users from 'lucide-react/icons/users';
import Wallet from 'lucide-react/icons/wallet';
import Wifi from 'lucide-react/icons/wifi';
import X from 'lucide-react/icons/x';

export const ICONS = {
  arrowLeft: ArrowLeft,
  arrowRight: ArrowRight,
  bed: BedDouble,
  bell: Bell,
  box: Package,
  calendar: Calendar,
  camera: Camera,
  car: Car,
  card: CreditCard,
  cart: ShoppingCart,
  cash: Banknote,
  chair: Armchair,
  chart: ChartLine,
  chat: MessageCircle,
  check: Check,
  chevronDown: ChevronDown,
  chevronLeft: ChevronLeft,
  chevronRight: ChevronRight,
  chevronUp: ChevronUp,
  clock: Clock,
  cloud: Cloud,
  cloudOff: CloudOff,
  coffee: Coffee,
  copy: Copy,
  database: Database,
  download: Download,
  expand: Maximize,
  eye: Eye,
  eyeOff: EyeOff,
  fan: Fan,
  file: FileText,
  folder: FolderOpen,
  gear: Settings,
  gift: Gift,
  globe: Globe,
  grid: LayoutGrid,
  history: History,
  idcard: IdCard,
  image: Image,
  info: Info,
  key: KeyRound,
  layers: Layers,
  link: Link,
  list: List,
  lock: Lock,
  logout: LogOut,
  mail: Mail,
  menu: Menu,
  minus: Minus,
  monitor: Monitor,
  moon: Moon,
  more: Ellipsis,
  openOutside: ExternalLink,
  pause: Pause,
  pencil: Pencil,
  percent: Percent,
  phone: Phone,
  pill: Pill,
  pin: MapPin,
  plug: Plug,
  plus: Plus,
  print: Printer,
  qr: QrCode,
  receipt: ReceiptText,
  refresh: RefreshCw,
  save: Save,
  scan: ScanBarcode,
  search: Search,
  send: Send,
  shield: ShieldCheck,
  sliders: SlidersHorizontal,
  smartphone: Smartphone,
  sparkle: Sparkles,
  split: Split,
  square: Square,
  star: Star,
  stethoscope: Stethoscope,
  store: Store,
  sun: Sun,
  table: LayoutDashboard,
  tag: Tag,
  trash: Trash2,
  truck: Truck,
  type: Type,
  undo: Undo2,
  upload: Upload,
  user: User,
  users: Users,
  wallet: Wallet,
  warning: TriangleAlert,
  wifi: Wifi,
  x: X,
};

export type IconName = keyof typeof ICONS;
