import 'yet-another-react-lightbox/styles.css';
import Lightbox from 'yet-another-react-lightbox';
import Inline from 'yet-another-react-lightbox/plugins/inline';
import Zoom from 'yet-another-react-lightbox/plugins/zoom';
import type { Photo } from './PhotoViewer';

const LABELS = {
  Previous: 'Sebelumnya',
  Next: 'Berikutnya',
  'Zoom in': 'Perbesar',
  'Zoom out': 'Perkecil',
  'Photo gallery': 'Foto',
  Lightbox: 'Foto',
  Carousel: 'galeri',
  Slide: 'foto',
  '{index} of {total}': '{index} dari {total}',
};

interface PhotoSlidesProps {
  photos: Photo[];
  at: number;
  onMove: (at: number) => void;
}

/** The viewer's heavy part, loaded when the first photo is opened. */
export default function PhotoSlides({ photos, at, onMove }: PhotoSlidesProps) {
  const hidden = () => null;
  return (
    <Lightbox
      plugins={[Inline, Zoom]}
      slides={photos.map(({ src, title }) => ({ src, alt: title }))}
      index={at}
      on={{ view: ({ index }) => index !== at && onMove(index) }}
      carousel={{ finite: true, padding: 0 }}
      // The page behind stands still: two fingers zoom, and one moves the enlarged photo.
      controller={{ touchAction: 'none', closeOnEscape: false }}
      zoom={{ maxZoomPixelRatio: 3, scrollToZoom: true }}
      labels={LABELS}
      styles={{
        container: { backgroundColor: 'transparent' },
        // White signs on a white letter would be lost.
        button: {
          backgroundColor: 'rgb(21 32 51 / 0.7)',
          borderRadius: 99,
          padding: 6,
          margin: 4,
          filter: 'none',
        },
      }}
      render={photos.length > 1 ? {} : { buttonPrev: hidden, buttonNext: hidden }}
    />
  );
}
