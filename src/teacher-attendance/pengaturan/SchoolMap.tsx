/*
 * Shows a Leaflet map with a draggable pin and a circle of the given radius around it. The map is
 * built once per mount and kept in a ref, and later effects only adjust what was drawn. A position
 * goes round in a circle: dragging reports it through onMove, the parent hands it back as point,
 * and the last effect moves the circle there.
 */
import 'leaflet/dist/leaflet.css';
import {
  type Circle,
  circle,
  control,
  divIcon,
  type Map as LeafletMap,
  type Marker,
  map,
  marker,
  tileLayer,
} from 'leaflet';
import { useEffect, useRef } from 'react';
import { settings } from '@/core/settings';
import type { Point } from '../gps/gpsRules';

/**
 * The anchor is the tip of the drawn pin, at 18,42 in the 36 by 44 picture. If the shape changes,
 * the anchor must follow, or the pin points beside the place it stands for.
 */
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

interface SchoolMapProps {
  point: Point;
  /** In metres. */
  radius: number;
  onMove: (point: Point) => void;
}

interface Drawing {
  ground: LeafletMap;
  area: Circle;
  pin: Marker;
}

function draw(box: HTMLElement, point: Point, radius: number): Drawing {
  const ground = map(box, { center: point, zoom: 16, attributionControl: false, zoomControl: false });
  control.zoom({ zoomInTitle: 'Perbesar peta', zoomOutTitle: 'Perkecil peta' }).addTo(ground);
  // Without a tile address the squares are the ground itself; with one they stand in for tiles
  // that fail to load.
  tileLayer(settings.MAP_TILE_URL || SQUARES, {
    errorTileUrl: SQUARES,
    attribution: settings.MAP_TILE_URL && ATTRIBUTION,
    maxZoom: 20,
  }).addTo(ground);
  control.attribution({ prefix: false }).addTo(ground);
  control.scale({ imperial: false }).addTo(ground);
  const area = circle(point, { radius, color: 'var(--color-accent)', weight: 2 }).addTo(ground);
  const pin = marker(point, { icon: PIN, draggable: true, autoPan: true, alt: 'Titik absen' }).addTo(ground);
  return { ground, area, pin };
}

/** The school's gate and the ground on which teachers can check in. */
export function SchoolMap({ point: { lat, lng }, radius, onMove }: SchoolMapProps) {
  const box = useRef<HTMLDivElement>(null);
  const drawing = useRef<Drawing>(null);
  // Holds the values of the first render, so that the drawing effect can do without dependencies
  // and the map isn't rebuilt at each move.
  const first = useRef({ point: { lat, lng }, radius });

  // Has to stay the first effect: they run in order, and the two below read the drawing that is
  // stored here.
  useEffect(() => {
    const { point, radius } = first.current;
    const drawn = draw(box.current!, point, radius);
    drawing.current = drawn;
    return () => {
      drawn.ground.remove();
    };
  }, []);

  useEffect(() => {
    const { pin } = drawing.current!;
    const move = () => onMove({ lat: pin.getLatLng().lat, lng: pin.getLatLng().lng });
    pin.on('drag', move);
    return () => {
      pin.off('drag', move);
    };
  }, [onMove]);

  // Moving the pin from here fires no drag event, so it doesn't call onMove again.
  useEffect(() => {
    const { ground, area, pin } = drawing.current!;
    area.setLatLng([lat, lng]).setRadius(radius);
    pin.setLatLng([lat, lng]);
    // The view shifts only when the point leaves the inner part of the map, 10% in from each edge.
    // Small moves leave the ground still.
    if (!ground.getBounds().pad(-0.1).contains([lat, lng])) ground.setView([lat, lng]);
  }, [lat, lng, radius]);

  return <div ref={box} className="z-0 size-full" style={{ background: 'var(--color-sunken)' }} />;
}
