import 'leaflet/dist/leaflet.css';
import { divIcon, type LatLngTuple } from 'leaflet';
import { useEffect } from 'react';
import {
  AttributionControl,
  Circle,
  MapContainer,
  Marker,
  ScaleControl,
  TileLayer,
  useMap,
} from 'react-leaflet';
import { settings } from '@/core/settings';
import type { Point } from '../gps/gpsRules';

const PIN = divIcon({
  className: '',
  iconSize: [36, 44],
  iconAnchor: [18, 42],
  html: `<svg viewBox="0 0 36 44" width="36" height="44" aria-hidden="true">
<path d="M18 42C8 29 3 23 3 16a15 15 0 0 1 30 0c0 7-5 13-15 26Z" fill="var(--color-accent)" stroke="#fff" stroke-width="2.5"/>
<circle cx="18" cy="16" r="5.5" fill="#fff"/></svg>`,
});

const ATTRIBUTION =
  '&copy; <a href="https://maps.google.com" target="_blank" rel="noreferrer">Google Maps</a>';

/** Squared paper where there are no roads to show: it moves with the map, so that distances can still be judged. */
const SQUARES = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256"><path d="M0 .5H256M0 64.5H256M0 128.5H256M0 192.5H256M.5 0V256M64.5 0V256M128.5 0V256M192.5 0V256" stroke="#d5dce5"/></svg>',
)}`;

function Follow({ point: { lat, lng } }: { point: Point }) {
  const map = useMap();
  useEffect(() => {
    if (!map.getBounds().pad(-0.1).contains([lat, lng])) map.setView([lat, lng]);
  }, [map, lat, lng]);
  return null;
}

interface SchoolMapProps {
  point: Point;
  /** In metres. */
  radius: number;
  onMove: (point: Point) => void;
}

/** The school's gate and the ground on which teachers can check in. */
export function SchoolMap({ point, radius, onMove }: SchoolMapProps) {
  const centre: LatLngTuple = [point.lat, point.lng];
  return (
    <MapContainer
      center={centre}
      zoom={16}
      scrollWheelZoom
      attributionControl={false}
      className="z-0 size-full"
      style={{ background: 'var(--color-sunken)' }}
    >
      <TileLayer
        url={settings.MAP_TILE_URL || SQUARES}
        errorTileUrl={SQUARES}
        attribution={settings.MAP_TILE_URL && ATTRIBUTION}
        maxZoom={20}
      />
      <AttributionControl prefix={false} />
      <ScaleControl imperial={false} />
      <Circle center={centre} radius={radius} pathOptions={{ color: 'var(--color-accent)', weight: 2 }} />
      <Marker
        position={centre}
        icon={PIN}
        draggable
        autoPan
        alt="Titik absen"
        eventHandlers={{
          drag: ({ target }) => onMove({ lat: target.getLatLng().lat, lng: target.getLatLng().lng }),
        }}
      />
      <Follow point={point} />
    </MapContainer>
  );
}
