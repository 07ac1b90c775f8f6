// The program that translates between shapes and STEP or IGES; see protocol.h.
#include <netdb.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <APIHeaderSection_MakeHeader.hxx>
#include <BRepBndLib.hxx>
#include <Bnd_Box.hxx>
#include <IGESCAFControl_Reader.hxx>
#include <IGESCAFControl_Writer.hxx>
#include <IGESControl_Controller.hxx>
#include <IGESSolid_ManifoldSolid.hxx>
#include <Interface_Check.hxx>
#include <Interface_CheckIterator.hxx>
#include <Interface_InterfaceModel.hxx>
#include <Interface_Static.hxx>
#include <STEPCAFControl_Controller.hxx>
#include <STEPCAFControl_Reader.hxx>
#include <STEPCAFControl_Writer.hxx>
#include <StepRepr_RepresentationItem.hxx>
#include <StepShape_ConnectedFaceSet.hxx>
#include <StepShape_ManifoldSolidBrep.hxx>
#include <TransferBRep.hxx>
#include <Transfer_TransientProcess.hxx>
#include <XSControl_TransferReader.hxx>
#include <XSControl_WorkSession.hxx>
#include <cctype>
#include <cfloat>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "document.h"

using namespace QDS::Zelt;
using namespace QDS::Zelt::Translator;

static const char input[] = "/proc/self/fd/0";
static const std::string output = "/proc/self/fd/" + std::to_string(output_descriptor);
static const char own_system[] = "Orvane";  // in the header of a STEP file

static rlim_t ask_bytes_in_use() {
    std::ifstream pages("/proc/self/statm");
    constexpr int before_data = 5;
    rlim_t count = 0;
    for (int i = 0; i <= before_data; ++i) pages >> count;
    return count * sysconf(_SC_PAGESIZE);
}

static void limit_time(rlim_t least_seconds, rlim_t bytes_per_second) {
    const rlim_t seconds = least_seconds + std::filesystem::file_size(input) / bytes_per_second;
    const rlimit time{seconds, seconds};
    setrlimit(RLIMIT_CPU, &time);
}

static void limit_resources() {
    limit_time(30, 20'000);  // far slower than any sound file is read
    constexpr rlim_t least_bytes = 500 << 20, bytes_per_byte = 100;
    const rlim_t bytes = ask_bytes_in_use() + least_bytes + std::filesystem::file_size(input) * bytes_per_byte;
    const rlimit memory{bytes, bytes}, no_core{0, 0};
    setrlimit(RLIMIT_DATA, &memory);
    setrlimit(RLIMIT_CORE, &no_core);
}

// The kernel may look for ever for a point that is missing or infinitely far.
static void hurry() { limit_time(3, 100'000); }
static bool has_endless_number() {  // or a text that looks like one
    std::ifstream file(input);
    for (std::string line; std::getline(file, line);)
        for (std::size_t at = line.find_first_of("ED", 1); at != line.npos; at = line.find_first_of("ED", at + 1)) {
            const bool is_exponent =  // an IGES file has a D before the numbers of its lines, too
                (std::isdigit(line[at - 1]) || line[at - 1] == '.') && !std::isspace(line[at + 1]);
            if (is_exponent && std::strtol(&line[at + 1], nullptr, 10) > DBL_MAX_10_EXP) return true;
        }
    return false;
}

// The kernel reads what is left of an IGES file that was cut off, and says nothing.
static bool has_terminate_section() {
    constexpr std::size_t section_column = 72;
    std::ifstream file(input);
    for (std::string line; std::getline(file, line);)
        if (line.size() > section_column && line[section_column] == 'T') return true;
    return false;
}

// What an entity refers to and the file doesn't hold, the kernel leaves out of the shapes without a word.
static std::vector<std::string> list_gaps(const Handle(XSControl_WorkSession) & session) {
    constexpr std::size_t most = 50;
    std::vector<std::string> gaps;
    const auto add = [&](const std::string& entity, const Handle(Interface_Check) & check) {
        for (int i = 1; i <= check->NbFails() && gaps.size() < most; ++i) gaps.push_back(entity + check->CFail(i));
    };
    add("", session->Model()->GlobalCheck());
    Interface_CheckIterator checks = session->TransferReader()->TransientProcess()->CheckList(false);
    for (checks.Start(); checks.More(); checks.Next())
        add("Entity " + std::to_string(checks.Number()) + ": ", checks.Value());
    return gaps;
}

// A solid that lacks a face comes as a sheet, and a face of a word that nobody knows is left out, both without a word.
// An entity stands for a face of either format, or for a whole body.
static void add_open_solids(const Handle(XSControl_WorkSession) & session, std::vector<std::string>& gaps) {
    const auto results = session->TransferReader()->TransientProcess();
    const auto model = session->Model();
    const auto is_closed = [](const TopoDS_Shape& shape) {
        const std::vector<TopoDS_Shape> shells = parts(shape, TopAbs_SHELL);
        return !parts(shape, TopAbs_SOLID).empty() &&
               std::ranges::all_of(shells, [](const auto& shell) { return BRep_Tool::IsClosed(shell); });
    };
    for (int i = 1; i <= model->NbEntities(); ++i) {
        const auto entity = model->Value(i);
        const std::string name = "Entity " + std::to_string(i) + ": ";
        if (entity->IsKind(STANDARD_TYPE(StepShape_ManifoldSolidBrep)) ||
            entity->IsKind(STANDARD_TYPE(IGESSolid_ManifoldSolid)))
            if (const TopoDS_Shape solid = TransferBRep::ShapeResult(results, entity);
                !solid.IsNull() && !is_closed(solid))
                gaps.push_back(name + "the solid isn't closed");
        const auto shell = Handle(StepShape_ConnectedFaceSet)::DownCast(entity);
        for (int face = 1; !shell.IsNull() && face <= shell->NbCfsFaces(); ++face)
            if (shell->CfsFacesValue(face).IsNull()) gaps.push_back(name + "a face is of no known kind");
    }
}

static bool read_iges(Document& document, std::vector<std::string>& gaps) {
    IGESCAFControl_Reader reader;
    if (has_endless_number()) hurry();
    if (!has_terminate_section() || reader.ReadFile(input) != IFSelect_RetDone || !reader.Transfer(document.document))
        return false;
    gaps = list_gaps(reader.WS());
    add_open_solids(reader.WS(), gaps);
    return true;
}

namespace {
struct StepReader : STEPCAFControl_Reader {
    using STEPCAFControl_Reader::convertName;
};
}  // namespace

// The kernel's document has names for products, but for their solids only in some files.
static void add_names(const StepReader& reader, Document& document) {
    const auto session = reader.Reader().WS();
    const auto results = session->TransferReader()->TransientProcess();
    const auto model = session->Model();
    for (int i = 1; i <= model->NbEntities(); ++i) {
        const auto item = Handle(StepRepr_RepresentationItem)::DownCast(model->Value(i));
        if (item.IsNull() || item->Name().IsNull() || item->Name()->IsEmpty()) continue;
        TopoDS_Shape shape = TransferBRep::ShapeResult(results, item);
        while (!shape.IsNull() && shape.ShapeType() == TopAbs_COMPOUND && shape.NbChildren() == 1)
            shape = TopoDS_Iterator(shape).Value();
        if (!shape.IsNull())
            document.names.Bind(shape.Located({}), to_utf8(reader.convertName(item->Name()->String())));
    }
}

static bool is_own(const Handle(StepData_StepModel) & model) {
    const APIHeaderSection_MakeHeader header(model);
    if (!header.HasFn()) return false;
    const auto system = header.OriginatingSystem();
    return !system.IsNull() && system->String() == TCollection_AsciiString(own_system);
}

static bool read_step(Document& document, std::vector<std::string>& gaps) {
    StepReader reader;
    if (reader.ReadFile(input) != IFSelect_RetDone) return false;
    if (reader.Reader().WS()->Model()->GlobalCheck()->HasFailed() || has_endless_number()) hurry();
    if (!reader.Transfer(document.document)) return false;
    add_names(reader, document);
    document.is_own = is_own(reader.Reader().StepModel());
    gaps = list_gaps(reader.Reader().WS());
    add_open_solids(reader.Reader().WS(), gaps);
    return true;
}

// Edges that miss their corners are near enough for the kernel, however far that is. It then weighs what isn't there.
// A corner's tolerance doesn't tell: sound edges that run unevenly along their faces widen it, too.
static double gap_at_corners(const TopoDS_Edge& edge) {
    double first = 0, last = 0;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
    const TopoDS_Vertex start = TopExp::FirstVertex(edge), end = TopExp::LastVertex(edge);
    if (curve.IsNull() || start.IsNull() || end.IsNull() || !is_finite(edge)) return 0;
    return std::max(curve->Value(first).Distance(BRep_Tool::Pnt(start)),
                    curve->Value(last).Distance(BRep_Tool::Pnt(end)));
}
static bool has_wide_gaps(const TopoDS_Shape& shape, const Bnd_Box& bounds) {
    constexpr double always_fine = 0.1, share_of_size = 0.01;
    const double limit = std::max(always_fine, share_of_size * std::sqrt(bounds.SquareExtent()));
    return std::ranges::any_of(parts(shape, TopAbs_EDGE),
                               [&](const TopoDS_Shape& edge) { return gap_at_corners(TopoDS::Edge(edge)) > limit; });
}

static bool read(Format format) {
    trust_borders(format);
    Document document;
    std::vector<std::string> gaps;
    if (!(format == iges ? read_iges : read_step)(document, gaps)) return false;
    Parcel parcel{"", list_items(document, format == iges), false, gaps};
    drop_tiny_edges(parcel.items);
    for (const Item& item : parcel.items)
        for (const TopoDS_Shape& edge : parts(in(item.shape), TopAbs_EDGE))
            if (!is_finite(TopoDS::Edge(edge))) parcel.gaps.push_back("A curve has no end: " + item.name);
    Bnd_Box bounds;  // touches all of the geometry: what crashes the kernel had better do it here
    for (const Item& item : parcel.items) {
        Bnd_Box own;
        BRepBndLib::Add(in(item.shape), own);
        if (has_wide_gaps(in(item.shape), own)) parcel.gaps.push_back("Edges miss their corners: " + item.name);
        bounds.Add(own);
    }
    if (bounds.IsVoid()) return false;
    std::ofstream file(output, std::ios::binary);
    send(file, parcel);
    return static_cast<bool>(file.flush());
}

static bool write(Format format) {
    std::ifstream file(input, std::ios::binary);
    Parcel parcel = receive(file);
    replace_offsets(parcel.items);
    drop_inner_edges(parcel.items);
    Document document;
    fill(document, parcel, format);
    if (format == iges) {
        constexpr int as_solids = 1;  // otherwise they come back as loose faces
        Interface_Static::SetIVal("write.iges.brep.mode", as_solids);
        Interface_Static::SetCVal("write.iges.header.product", parcel.name.c_str());
        IGESCAFControl_Writer writer;
        return writer.Transfer(document.document) && writer.Write(output.c_str());
    }
    Interface_Static::SetCVal("write.step.schema", format == step_203   ? "AP203"
                                                   : format == step_214 ? "AP214IS"
                                                                        : "AP242DIS");
    Interface_Static::SetCVal("write.step.product.name", parcel.name.c_str());
    Interface_Static::SetIVal("write.stepcaf.subshapes.name", 1);
    STEPCAFControl_Writer writer;
    if (!writer.Transfer(document.document)) return false;
    APIHeaderSection_MakeHeader(writer.ChangeWriter().Model())
        .SetOriginatingSystem(new TCollection_HAsciiString(own_system));
    return writer.Write(output.c_str()) == IFSelect_RetDone;
}

// For AP203 the kernel names this machine's address as the organisation, and dies where nobody knows it.
extern "C" hostent* gethostbyname(const char* name) {
    static char address[] = {127, 0, 0, 1};
    static char* addresses[] = {address, nullptr};
    static char* aliases[] = {nullptr};
    static hostent host{nullptr, aliases, AF_INET, sizeof address, addresses};
    host.h_name = const_cast<char*>(name);
    return &host;
}

int main(int count, char** arguments) {
    if (count != 3) return EXIT_FAILURE;
    const auto format = static_cast<Format>(std::atoi(arguments[2]));
    limit_resources();
    if (format == iges)
        IGESControl_Controller::Init();
    else
        STEPCAFControl_Controller::Init();
    const bool done = std::atoi(arguments[1]) == reading ? read(format) : write(format);
    std::_Exit(done ? EXIT_SUCCESS : EXIT_FAILURE);  // the kernel's leaks are of no account
}
