import 'leaflet/dist/leaflet.css';
import { divIcon, type LatLngTuple } from 'leaflet';
import { useEffect } from 'react';
import { Circle, MapContainer, Marker, ScaleControl, TileLayer, useMap } from 'react-leaflet';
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

/** The school's gate and the ground on which teachers can check in. Without road tiles its grid and scale still help. */
export function SchoolMap({ point, radius, onMove }: SchoolMapProps) {
  const centre: LatLngTuple = [point.lat, point.lng];
  return (
    <MapContainer
      center={centre}
      zoom={16}
      scrollWheelZoom
      className="z-0 size-full bg-[#eef1f5] bg-[linear-gradient(#dfe5ec_1px,transparent_1px),linear-gradient(90deg,#dfe5ec_1px,transparent_1px)] bg-[size:40px_40px]!"
    >
      {settings.MAP_TILE_URL && (
        <TileLayer url={settings.MAP_TILE_URL} attribution={ATTRIBUTION} maxZoom={20} />
      )}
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
